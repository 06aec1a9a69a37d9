import { startVoiceServer } from '../server.ts'

// A server in a process of its own, which can be killed.

const { port } = await startVoiceServer({ folder: process.argv[2]! })
process.send!({ port })
