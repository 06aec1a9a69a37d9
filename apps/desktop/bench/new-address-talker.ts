import { createSession } from '../src/session/service.ts'
import { newTestIdentity } from '../src/session/test-session.ts'

// Somebody who talks without end, in a process of their own. The address of the server is its argument.

const { model, service } = createSession({ connectionId: '', broadcast() {} })
await service.connect({ address: process.argv[2]!, nickname: 'Ada' }, newTestIdentity('Ada'))
const OPUS_VOICE = 4
setInterval(() => model.client?.sendVoice(new Uint8Array(80), OPUS_VOICE), 20)
