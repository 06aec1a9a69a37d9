import type { Properties } from '../records/properties.ts'
import { addChannel } from './channels.ts'
import type { Channel, World } from './world.ts'

/** What a new server looks like to its first visitor. Returns the channel for music. */
export function addDefaultChannels(world: World): Channel {
  const add = (name: string, properties: Properties = {}, parent?: Channel) =>
    addChannel(world, { channel_name: name, channel_flag_permanent: '1', ...properties }, parent)

  // A double click on a line between channels leads nowhere.
  const addSpacer = (name: string) =>
    add(name, { channel_flag_maxclients_unlimited: '0', channel_maxclients: '0' })

  addSpacer('[cspacer0]Welcome')
  add('Lobby', {
    channel_flag_default: '1',
    channel_topic: 'Everyone starts here',
    channel_description: '[b]Welcome![/b]\nDouble-click a channel to enter it. Whoever is in it hears you.',
  })
  addSpacer('[*spacer1]-')
  add('Kitchen table', { channel_topic: 'Small talk' })
  const workshop = add('Workshop', { channel_topic: 'Work in small groups' })
  for (const number of [1, 2, 3]) add(`Bench ${number}`, {}, workshop)
  const music = { channel_topic: 'The best sound', channel_codec: '5', channel_codec_quality: '10' }
  const musicRoom = add('Music room', music)
  add('Stage', { channel_topic: 'Ask for the floor before you speak', channel_needed_talk_power: '20' })
  addSpacer('[*spacer2]-')
  add('Away', { channel_topic: 'Back soon', channel_needed_talk_power: '100' })
  return musicRoom
}
