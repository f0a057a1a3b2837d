import { ref } from 'vue'

/** True while a mouse button is held down. On a touch screen, both events fire at once, at the end of a tap. */
export const isPressed = ref(false)
for (const [event, isDown] of Object.entries({ mousedown: true, mouseup: false }))
  globalThis.addEventListener?.(event, () => (isPressed.value = isDown), true) // unit tests run without a browser
