import type { Application } from '../application/application.ts'
import { createConnectionService } from '../connections/service.ts'
import { createAppWindows } from '../main-window/app-windows.ts'
import type { AppServices, ServerSubject } from '../session/subject.ts'
import { broadcast } from '../windows/broadcast.ts'

/** Puts the program together as its subjects find it. What they keep of it themselves begins with `keptForApplication`. */
export function createAppServices(application: Application, subjects: readonly ServerSubject[]): AppServices {
  const followers = [...subjects]
  const connection = createConnectionService(application, { broadcast, followers })
  application.atEnd(connection.shutdown)
  const services = Object.assign(application, { connection, windows: createAppWindows(application) })
  // They are there before the first server.
  for (const { follow } of subjects) if (follow) followers.push(follow(services))
  return services
}
