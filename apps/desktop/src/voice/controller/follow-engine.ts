/*
 * Wires the engine's events to the controller. Changes of devices and streams lead to a device
 * check, and talk updates the person's state and goes on to whoever takes the news. News is
 * optional, so the state is kept up even when no server is bound.
 */
import { isSpeakingPlayerState } from '@brondal/voice-engine/players/player-state.ts'
import { countVoiceEvents } from '../statistics/counters.ts'
import type { VoiceController } from './controller.ts'
import { forgetServer } from './players.ts'
import { checkDevicesSoon } from './restarts.ts'

/** What becomes of all that the audio thread tells. */
export function followEngine(controller: VoiceController): void {
  const { engine, people } = controller
  engine.on('counted', countVoiceEvents)
  engine.on('devices_changed', () => checkDevicesSoon(controller))
  engine.on('streams_changed', () => {
    checkDevicesSoon(controller)
    // An engine that has ended by itself has forgotten the server.
    if (controller.connection && !engine.initialized()) forgetServer(controller)
  })
  engine.on('own_talking', (isTalking) => {
    controller.isOwnTalking = isTalking
    controller.news?.ownTalking(isTalking)
  })
  engine.on('player_changed', (clientId, state, whispers) => {
    const person = people.get(clientId)
    if (!person) return
    const isTalking = isSpeakingPlayerState(state)
    const isWhispering = isTalking && whispers
    // The old isTalking counts too, so the event that ends the talk still stamps the time.
    if (isTalking || person.isTalking) person.lastAudibleAt = performance.now()
    if (isTalking !== person.isTalking) controller.news?.talking(clientId, isTalking)
    if (isWhispering !== person.isWhispering) controller.news?.whispering(clientId, isWhispering)
    // Comes last, since the lines above compare with the old values.
    Object.assign(person, { isTalking, isWhispering })
  })
}
