import { ref } from 'vue'

/** Whether a mouse button is down. A finger's tap ends with the same events, all in one go. */
export const isPressed = ref(false)
for (const [event, isDown] of Object.entries({ mousedown: true, mouseup: false }))
  globalThis.addEventListener?.(event, () => (isPressed.value = isDown), true) // a unit test has no events
