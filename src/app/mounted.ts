import type { FrameworkDelegate } from '@ionic/core/components'
import { nextTick, shallowRef } from 'vue'
import type { Opened } from '../ui/screen/pages'

/** An open screen, with the element in which the stack, a modal or a popover shows it. */
export interface Mounted extends Opened {
  number: number
  host: HTMLElement
}
let number = 0

/** Every open screen; the root component draws each into its host. */
export const mounted = shallowRef<Mounted[]>([])

export const mountedIn = (host?: HTMLElement) => mounted.value.find((opened) => opened.host === host)

/** Mounts our screens in Ionic's stack and overlays, and forwards the life-cycle events to them. */
export const delegate: FrameworkDelegate = {
  async attachViewToDom(container: HTMLElement, opened: Opened, _params: unknown, classes: string[] = []) {
    const host = document.createElement('div')
    host.classList.add(...classes)
    host.dataset.screen = opened.name
    host.addEventListener('ionViewWillEnter', () => opened.screen.ionViewWillEnter())
    host.addEventListener('ionViewDidLeave', () => opened.screen.ionViewDidLeave())
    container.append(host)
    opened.screen.begin()
    mounted.value = [...mounted.value, { ...opened, host, number: number++ }]
    await nextTick()
    return host
  },

  async removeViewFromDom(_container: HTMLElement | undefined, host: HTMLElement) {
    mountedIn(host)?.screen.end()
    mounted.value = mounted.value.filter((opened) => opened.host !== host)
    await nextTick()
    host.remove()
  },
}
