const kinds = ['ion-loading', 'ion-modal', 'ion-popover', 'ion-alert', 'ion-action-sheet']

/** Returns the open overlays, the topmost last. Toasts don't count: they close by themselves. */
export function floating(): HTMLIonModalElement[] {
  const shown = kinds.map((kind) => `${kind}:not(.overlay-hidden)`)
  return [...document.querySelectorAll<HTMLIonModalElement>(shown.join())]
}
