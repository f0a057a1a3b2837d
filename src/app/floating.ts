const kinds = ['ion-loading', 'ion-modal', 'ion-popover', 'ion-alert', 'ion-action-sheet']

/** What floats over the screens, the topmost last. Toasts don't count: nobody has to answer them. */
export function floating(): HTMLIonModalElement[] {
  const shown = kinds.map((kind) => `${kind}:not(.overlay-hidden)`)
  return [...document.querySelectorAll<HTMLIonModalElement>(shown.join())]
}
