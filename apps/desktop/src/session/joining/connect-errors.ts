import { Failure } from '../../i18n/failure.ts'

/** A newer connect, or the wish to disconnect, took the place of this one. Nothing went wrong. */
export class VoipConnectAbortedError extends Failure {
  constructor() {
    super('connectFailure.superseded')
  }
}
