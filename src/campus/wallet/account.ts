import type { Api, OneRow } from '../../backend/api'
import { morePatience } from '../../backend/http'
import { eq, isUnset, readingOne } from '../../backend/records'
import type { RowOf, Value } from '../../backend/tables'
import type { Till } from './till'

type AccountRow = RowOf<'srv_pay_qrcode_account_mgmt'>

/** The columns of a wallet account that screens need; all are absent when there is no account. */
export interface PayAccount {
  /** The holder's user number. */
  manager_uid?: Value
  /** The user number again; a transfer names its payee by this column. */
  uid?: Value
  /** The account's public identifier in codes and payments. */
  signature?: Value
  /** "正常" when it can be used. */
  account_state?: Value
  /** In yuan. */
  balance?: Value
  account_name?: Value
  img_no?: Value
  hasPassword?: boolean
}

/**
 * Reads the signed-in user's account. If that fails, shows a toast and resolves to undefined. `isWanted` returns false
 * once the user no longer waits for the account.
 */
export async function getPayAccountByUId(
  { api, users }: Till,
  isWanted = () => true,
): Promise<PayAccount | undefined> {
  const user_number = await users.ownNumber()
  const answer = user_number ? await readOwnAccount(api, user_number) : undefined
  if (!isWanted()) return undefined
  if (!answer) api.mention('服务器连接异常,请稍候在试!')
  else if (answer.state === 'FAILURE') api.mention(answer.resultMessage)
  else return accountOf(answer)
  return undefined
}

/**
 * Reads any user's account, by its `signature` or `uid`. Resolves to {} if there is none or the server refuses, and to
 * undefined without an answer.
 */
export async function findAccount(
  api: Api,
  colName: 'signature' | 'uid',
  value: unknown,
): Promise<PayAccount | undefined> {
  const answer = value ? await api.post(accountQuery(colName, value)) : {}
  return answer && (answer.state === 'FAILURE' ? {} : accountOf(answer))
}

/**
 * Returns the caller's error text if the account can't be used, otherwise undefined. `missing` is the text for an
 * account that doesn't exist.
 */
export function troubleWith(
  account: PayAccount,
  outOfOrder: string,
  missing = outOfOrder,
): string | undefined {
  if (!Object.keys(account).length) return missing
  return account.account_state === '正常' ? undefined : outOfOrder
}

// Not through `Api.post`, which removes `modle` from the body: the payment server expects it in this read.
async function readOwnAccount(api: Api, user_number: Value): Promise<OneRow<AccountRow> | undefined> {
  if (!api.payUrl) return undefined
  const address = `${api.payUrl}/qvsys/selectOne?module=pay`
  const query = accountQuery('manager_uid', user_number)
  return api.post_url(address, query, morePatience)
}

function accountQuery(colName: 'signature' | 'uid' | 'manager_uid', value: unknown) {
  return readingOne('srv_pay_qrcode_account_mgmt', [eq(colName, value)], {
    modle: 'pay',
  })
}

// The row includes the payment password. Only the fact that one is set leaves this function.
function accountOf(row: AccountRow): PayAccount {
  if (!Object.keys(row).length) return {}
  const { manager_uid, uid, signature, account_state, balance, account_name, img_no, pay_password } = row
  const hasPassword = !isUnset(pay_password)
  return { manager_uid, uid, signature, account_state, balance, account_name, img_no, hasPassword }
}

/** Returns the balance in yuan, formatted for display. */
export function balanceOf({ balance }: PayAccount): string {
  return isUnset(balance) ? '00.00' : String(balance)
}
