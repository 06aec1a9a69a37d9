import type { Application } from '../application/application.ts'
import type { ConnectionService } from '../connections/operations.ts'
import { createConnectionService } from '../connections/service.ts'
import { type AppWindows, createAppWindows } from '../main-window/app-windows.ts'
import type { Subject } from '../requests/subject.ts'
import { broadcast } from '../windows/broadcast.ts'

/** The program as its subjects find it. What they keep of it themselves begins with `keptForApplication`. */
export type AppServices = Application & {
  connection: ConnectionService
  windows: AppWindows
}

export function createAppServices(application: Application, subjects: readonly Subject[]): AppServices {
  const followers = [...subjects]
  const connection = createConnectionService(application, { broadcast, followers })
  application.atEnd(connection.shutdown)
  const services = Object.assign(application, { connection, windows: createAppWindows(application) })
  // They are there before the first server.
  for (const { follow } of subjects) if (follow) followers.push(follow(services))
  return services
}
