import type { ModuleCode } from '@brondal/native-bridge/connection-module.ts'
import type { NativeLoadFailure } from '@brondal/native-bridge/load.ts'
import { joinHostPort } from '@brondal/shared/connect/host-port.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { Failure } from '../i18n/failure.ts'
import type { ConnectTarget } from './connect-target.ts'

const TEXTS: Record<ModuleCode, TextKey> = {
  'command too long': 'commandError.tooLong',
  'connection refused': 'connectFailure.noServer',
  'invalid port': 'connectFailure.invalidPort',
  'no answer': 'connectFailure.timeout',
  'no voice server': 'connectFailure.noVoiceServer',
  'unknown host': 'connectFailure.unknownHost',
  unreachable: 'connectFailure.unreachable',
  'connection lost': 'connectionEnd.lost',
  'lost in sleep': 'connection.lostInSleep',
  'network changed': 'connection.lostByNetworkChange',
  'frame too long': 'connectionEnd.unreadable',
  'idle timeout': 'disconnect.notice.timeoutLog',
  'not a voice connection': 'connectionEnd.unreadable',
  'too slow to read': 'connectionEnd.tooSlow',
}

/** What the connection module says about a failure: the codes of our own in words, the sentences of others as they are. */
export function moduleFailure(said: string, target?: ConnectTarget): Error {
  if (!Object.hasOwn(TEXTS, said)) return new Error(said)
  return new Failure(TEXTS[said as ModuleCode], target && { ...target, address: joinHostPort(target) })
}

/** The module is there, but cannot be used. */
export function loadFailure({ error, missing }: NativeLoadFailure): Failure {
  const key = missing ? (`natives.${missing}Missing` as const) : 'natives.notLoaded'
  return new Failure(key, { reason: error })
}
