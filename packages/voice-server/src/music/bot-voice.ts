import type { Client, World } from '../world/world.ts'

const OPUS = 4
const OPUS_MUSIC = 5

/** Sends what a bot plays in the form in which people speak. */
export function createBotVoice({ voice }: World, client: Client) {
  let lastCount = 0
  let isSpeaking = false

  function send(packet: Uint8Array): void {
    const codec = client.channel.properties.channel_codec === String(OPUS_MUSIC) ? OPUS_MUSIC : OPUS
    const head = Buffer.of(codec, (lastCount >> 8) & 0xff, lastCount & 0xff)
    voice.play(client.id, Buffer.concat([head, packet]))
  }

  return {
    say(count: number, packet: Uint8Array): void {
      isSpeaking = true
      lastCount = count
      send(packet)
    },
    /** Without data a frame ends what was heard. */
    pause(): void {
      if (!isSpeaking) return
      isSpeaking = false
      lastCount += 1
      send(new Uint8Array())
    },
  }
}
