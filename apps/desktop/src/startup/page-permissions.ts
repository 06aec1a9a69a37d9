import { type Permission, session } from '@brondal/shell/session.ts'
import { isOwnPage } from '../windows/link-rules.ts'

const ALLOWED_SESSION_PERMISSIONS: Permission[] = [
  'media',
  'display-capture',
  'speaker-selection',
  'clipboard-read',
  'clipboard-sanitized-write',
]

/** What the application's own pages may do without a question. */
export function allowPagePermissions(): void {
  // No log line for a refusal: the shell goes through all permissions, whether the pages want them or not.
  session.defaultSession.setPermissionRequestHandler((page, permission, answer) => {
    answer(isOwnPage(page.getURL()) && ALLOWED_SESSION_PERMISSIONS.includes(permission))
  })
}
