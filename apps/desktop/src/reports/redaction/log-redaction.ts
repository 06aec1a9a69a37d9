import { redactDevices } from './devices.ts'
import { redactBareHosts, redactHosts, redactInputValues, redactKnownServers } from './hosts.ts'
import { redactIps } from './ip-addresses.ts'
import { type OwnFolders, redactPaths } from './paths.ts'
import { createRedactionContext, type RedactionContext } from './tokens.ts'

const RECORD_START = /^\[\d{4}-\d\d-\d\d \d\d:\d\d:\d\d(?:\.\d+)?\] /
/** They name files, the installation and people's servers, or hold whatever a plugin has to say. */
const REMOVED = /\[ft\]|\bhwid fingerprint\b|\[plugin:/i
const CREDENTIAL =
  /(?<=password|\b(?:passwd|pwd|cpw|token|secret|api_?key|privilege_?key))(?:=|["']?:\s*(?=["']))(?:"(?:[^"\\]|\\.)*(?:"|$)|'(?:[^'\\]|\\.)*(?:'|$)|[^\s&"',;)]*)/gi
const HWID_VALUE = /(?<![ \t])[ \t]*\bhwid=[^\s,;)]*/gi

/** The logs of one report as they may leave the computer: they name nobody, and no place where people meet. */
export function redactLogs(texts: string[], own: OwnFolders): string[] {
  const context = createRedactionContext(own)
  const redacted = texts.map((text) => redactLogText(text, context))
  // Where a server is named as such may come late, or only in the other log.
  return redacted.map((text) => redactKnownServers(text, context))
}

/** By the rules for each line alone. */
function redactLogText(text: string, context: RedactionContext): string {
  let isDropping = false
  const kept: string[] = []
  for (const line of text.split('\n')) {
    if (!isDropping || RECORD_START.test(line)) isDropping = isRemovedRecord(line)
    if (!isDropping) kept.push(redactLine(line, context))
  }
  return kept.join('\n')
}

function isRemovedRecord(line: string): boolean {
  return REMOVED.test(line) || (line.includes('[voip-blacklist]') && /→|->|resolv/i.test(line))
}

function redactLine(line: string, context: RedactionContext): string {
  const anonymous = redactDevices(redactPaths(line, context.own), context)
    .replace(CREDENTIAL, '=<removed>')
    .replace(HWID_VALUE, '')
  const unplaced = redactHosts(redactInputValues(anonymous, context), context)
  return redactBareHosts(redactIps(unplaced, context), context)
}
