// The context of one HTTP request.
import type { IncomingMessage } from 'node:http'
import type { Ask } from './area'

/** One of a school's three servers. */
export type Door = 'sso' | 'business' | 'pay'

export interface Visit extends Ask {
  door: Door
  headers: IncomingMessage['headers']
  body: Buffer
  cookie: (name: string) => string | undefined
  setCookie: (name: string, value: string) => void
}

/** A binary answer, such as a file. */
export class Bytes {
  constructor(
    readonly type: string,
    readonly bytes: Buffer | string,
  ) {}
}
