import type { Store } from '../device'

// Each secret is encrypted and stored with its own non-extractable key: scripts can use the key, but can't
// export it.
interface Sealed {
  key: CryptoKey
  iv: Uint8Array<ArrayBuffer>
  text: ArrayBuffer
}

const cipher = 'AES-GCM'

export const secrets: Store = {
  async get(name) {
    const sealed = await inSafe<Sealed | undefined>('readonly', (safe) => safe.get(name))
    if (!sealed) return undefined
    const { key, iv, text } = sealed
    return new TextDecoder().decode(await crypto.subtle.decrypt({ name: cipher, iv }, key, text))
  },

  async set(name, value) {
    const key = await crypto.subtle.generateKey({ name: cipher, length: 256 }, false, ['encrypt', 'decrypt'])
    const iv = crypto.getRandomValues(new Uint8Array(12))
    const text = await crypto.subtle.encrypt({ name: cipher, iv }, key, new TextEncoder().encode(value))
    await inSafe('readwrite', (safe) => safe.put({ key, iv, text } satisfies Sealed, name))
  },

  async remove(name) {
    await inSafe('readwrite', (safe) => safe.delete(name))
  },
}

/** Resolves when the transaction has committed, so that a reload right after it finds the change. */
async function inSafe<T>(mode: IDBTransactionMode, act: (safe: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  const database = await openDatabase()
  return new Promise<T>((resolve, reject) => {
    const visit = database.transaction('safe', mode)
    const request = act(visit.objectStore('safe'))
    visit.oncomplete = () => resolve(request.result)
    visit.onabort = () => reject(visit.error)
  }).finally(() => database.close())
}

function openDatabase(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open('secrets')
    request.onupgradeneeded = () => request.result.createObjectStore('safe')
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}
