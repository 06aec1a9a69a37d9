import { createMemoryEngine } from '@brondal/voice-engine/testing/memory-engine.ts'
import { onTestFinished } from 'vitest'
import { openTestRegistry } from '../connections/testing.ts'
import { shutdown } from './controller/lifecycle.ts'
import { openVoice } from './open-voice.ts'
import { ensureSharedNativeVoice } from './shared-voice.ts'

/** Voice on the tabs of a registry, with its engine in memory. */
export async function openTestVoice(registry = openRegistryOfTest()) {
  const { connections, events, settingsFolder } = registry
  const memory = createMemoryEngine()
  const voice = openVoice({
    connection: connections,
    broadcast: (event, payload) => events.push({ event, payload }),
    engine: memory.engine,
    settingsFolder,
  })
  onTestFinished(() => shutdown(voice.controller))
  await ensureSharedNativeVoice(voice)
  return { ...registry, ...memory, voice }
}

function openRegistryOfTest() {
  const registry = openTestRegistry()
  onTestFinished(registry.close)
  return registry
}
