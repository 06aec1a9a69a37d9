import { hash } from 'node:crypto'

/** A password as servers expect it in commands. None stays none. */
export function hashPassword(password = ''): string {
  return password && hash('sha1', password, 'base64')
}
