import type { Device, Store } from '../device/device'

// Everything that the app keeps on the phone, by key.

/** Kept in the protected store, never in the plain one. */
const secretKeys = ['login_pwd', 'pay_signkey', 'pay_trade_keyList', 'pay_endkey'] as const

const plainKeys = [
  'loging_starttime',
  'login_name',
  'login_school',
  'school_name',
  'login_dev_token',
  'user_id',
  'user_number',
  'user_type',
  'user_disp',
  'acs_number_seq',
] as const

// Cached rows, which screens show at the next start until the server answers.
const clearableKeys = [
  'index_ann_list',
  'index_news_list',
  'index_banner_list',
  'index_menu_list',
  'index_menu_morelist',
  'lifehome_goods_infolist',
  'lifehome_goods_type',
  'notice_Yesread_list',
  'notice_noread_list',
] as const
const cacheKeys = [...clearableKeys, 'lifehome_banner_infolist', 'all_dept_list'] as const

export type CacheKey = (typeof cacheKeys)[number]
export type StoredKey =
  | (typeof secretKeys)[number]
  | (typeof plainKeys)[number]
  | CacheKey
  | 'userPushChannelid'
  | 'write_attempts'
  | 'user_change'

export class Stored {
  /**
   * What the phone could not store or delete: its keystore may fail, and a browser may be full. These values count until
   * the app is closed, so that the user can still sign in and pay.
   */
  private unkept = new Map<StoredKey, string | undefined>()

  constructor(private device: Pick<Device, 'storage' | 'secrets'>) {}

  /** An unreadable value counts as missing, such as a secret on a phone restored from a backup. */
  async get(key: StoredKey): Promise<string | undefined> {
    if (this.unkept.has(key)) return this.unkept.get(key)
    return this.store(key)
      .get(key)
      .catch(() => undefined)
  }

  set(key: StoredKey, value: unknown): Promise<void> {
    const text = value == null ? '' : String(value)
    return this.keep(key, text, (store) => store.set(key, text))
  }

  remove(...keys: StoredKey[]): Promise<unknown> {
    return Promise.all(keys.map((key) => this.keep(key, undefined, (store) => store.remove(key))))
  }

  private async keep(key: StoredKey, text: string | undefined, change: (store: Store) => Promise<void>) {
    try {
      await change(this.store(key))
      this.unkept.delete(key)
    } catch {
      this.unkept.set(key, text)
    }
  }

  async rows<Kept>(key: CacheKey | 'write_attempts'): Promise<Kept[]> {
    try {
      const rows: (Kept | null)[] = JSON.parse((await this.get(key)) || '[]')
      return rows.filter((row): row is Kept => !!row)
    } catch {
      return [] // a corrupt cache counts as empty
    }
  }

  /** Clears the caches that the user can clear by hand. */
  clearCache(): Promise<unknown> {
    return this.remove(...clearableKeys)
  }

  /** Deletes all but the push registration, which belongs to the phone, and the notebook, whose entries have owners. */
  clearSession(): Promise<unknown> {
    return this.remove(...secretKeys, ...plainKeys, ...cacheKeys)
  }

  private store(key: StoredKey) {
    return (secretKeys as readonly string[]).includes(key) ? this.device.secrets : this.device.storage
  }
}
