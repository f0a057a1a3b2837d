// Injection keys for components that have no screen at hand.
import type { InjectionKey } from 'vue'
import type { ImageService } from '../../backend/images'
import type { Row } from '../../backend/records'
import type { Opened } from './pages'

/** Makes a screen for a view that draws screens inside its own, as tabs do. */
export const createScreen: InjectionKey<(name: string, params?: Row) => Promise<Opened | undefined>> =
  Symbol()

/** Opens an address in the phone's browser. */
export const openOutside: InjectionKey<(url: string) => void> = Symbol()

/** Resolves the URLs of stored pictures. */
export const pictures: InjectionKey<ImageService> = Symbol()
