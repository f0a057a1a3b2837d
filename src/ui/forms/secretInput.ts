/**
 * The attributes of an input for the payment password. No browser may fill in the password of the login, because that
 * would pay without asking. Most neither store nor fill in a "one-time-code". Firefox fills in every input of the type
 * "password", so there the input is a text whose characters are hidden.
 */
export const secretInput = {
  type: globalThis.navigator?.userAgent.includes('Firefox') ? 'text' : 'password',
  autocomplete: 'one-time-code',
  inputmode: 'numeric',
  style: { '-webkit-text-security': 'disc' },
} as const
