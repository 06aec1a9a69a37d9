/*
 * Joins the server list's window and its request into one subject.
 */
import type { Subject } from '../application/subject.ts'
import { listServers } from './server-list.ts'
import { windows } from './windows.ts'

export const serverList = {
  windows,
  requests: { 'serverList.list': () => listServers() },
} satisfies Subject
