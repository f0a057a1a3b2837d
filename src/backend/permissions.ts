import type { Api } from './api'
import { Fact, itself } from './Fact'
import { isAnswered, reading } from './records'

type Rights = Record<string, true>

/** Which of the school's services the signed-in user may call. */
export class PermissionService {
  readonly servicePermissions = Fact.of(() => this.load(), { as: itself })

  constructor(private api: Api) {}

  /** Returns undefined until the rights are known. */
  may(serviceInterface: string): boolean | undefined {
    const { value } = this.servicePermissions
    return value && serviceInterface in value
  }

  private async load(): Promise<Rights | undefined> {
    const answer = await this.api.select(
      reading('srv_user_service', [], {
        queryMethod: 'selectByUser',
        colNames: ['service_interface_name'],
      }),
    )
    if (!isAnswered(answer) || !answer.data) return void console.warn('fail to load user services')
    // A row without a name allows the actions without a service, whose right is called "null".
    return Object.fromEntries(answer.data.map((row) => [String(row.service_interface_name || null), true]))
  }
}
