/*
 * Offers the public server list as a request of the pages.
 */
import type { Subject } from '../requests/subject.ts'
import { listServers } from './server-list.ts'

export const serverList = {
  requests: { 'serverList.list': () => listServers() },
} satisfies Subject
