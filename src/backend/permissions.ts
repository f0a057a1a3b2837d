import { shallowReactive } from 'vue'
import type { Api } from './api'

/** Which of the school's services the signed-in user may call. */
export class PermissionService {
  servicePermissions: Record<string, true> = {}

  constructor(private api: Api) {
    return shallowReactive(this)
  }

  async load(): Promise<void> {
    const answer = await this.api.select({
      serviceName: 'srv_user_service_select',
      queryMethod: 'selectByUser',
      colNames: ['service_interface_name'],
      condition: [],
    })
    if (!answer?.data) return console.warn('fail to load user services')
    this.servicePermissions = Object.fromEntries(
      answer.data.map((row) => [String(row.service_interface_name), true]),
    )
  }

  may(serviceInterface: string): boolean {
    return serviceInterface in this.servicePermissions
  }

  forget() {
    this.servicePermissions = {}
  }
}
