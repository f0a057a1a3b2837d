import { markRaw } from 'vue'
import type { Device } from '../device/device'
import { Api } from './api'
import { Attempts } from './attempts'
import { DictionaryCache } from './dictionary'
import { EventBus } from './events'
import { FileService } from './files'
import { ImageService } from './images'
import { LoginService } from './login'
import { Notebook } from './notebook'
import { PermissionService } from './permissions'
import { Session } from './session'
import { WebSocketService } from './sockets'
import type { Stage } from './stage'
import { Stored } from './stored'
import { NativeService } from './upgrade'
import { UserService } from './users'

/** What every screen gets as `app`: one instance of each service. */
export type Services = ReturnType<typeof createServices>

export function createServices(device: Device, stage: Stage) {
  const events = new EventBus()
  const stored = new Stored(device)
  // Without `markRaw`, screens would call `Session` through a Vue proxy, where `===` fails for its own members.
  const api = markRaw(new Api(stage))
  const notebook = new Notebook(stored)
  const attempts = new Attempts(api, notebook)
  const users = new UserService(api, stored)
  const dictionary = new DictionaryCache(api)
  const permissions = new PermissionService(api)
  const session = new Session(api, stored, device, stage, events)
  const versions = new NativeService(api, device, stage)
  return markRaw({
    device,
    stage,
    events,
    stored,
    api,
    notebook,
    attempts,
    users,
    dictionary,
    permissions,
    versions,
    session,
    login: new LoginService(api, stored, session, users, dictionary, permissions, versions, attempts),
    files: new FileService(api, device),
    images: new ImageService(api, device),
    sockets: new WebSocketService(),
  })
}
