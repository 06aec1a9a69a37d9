import { type Network, neighboursOf, networksOf } from '@brondal/serving/networks.ts'
import { Refusal } from '../errors.ts'
import type { OfflineMessage } from '../records/offline-message.ts'
import type { Person } from '../records/person.ts'
import { crowdAt, isStranger, spenderOf } from './people.ts'
import { nextId, type Sender, type World } from './world.ts'

const MOST_CHARACTERS_OF_ONE = 100_000
const MOST_CHARACTERS = 2_000_000
/** Thousands of letters may wait. To find out anew whose they are, for each word that comes, would hold up everybody. */
const networksFound = new WeakMap<OfflineMessage, Network[]>()

export function leaveMessage(
  world: World,
  sender: Sender,
  recipient: Person,
  { subject, text }: Pick<OfflineMessage, 'subject' | 'text'>,
): OfflineMessage {
  const message = {
    id: nextId(world, 'message'),
    recipientUid: recipient.uid,
    senderUid: sender.person.uid,
    spender: spenderOf(sender),
    subject,
    text,
    createdAt: Date.now(),
    isRead: false,
  }
  const messages = [...world.offlineMessages, message]
  const ofOne = neighboursOf(networksOf(message.spender), messages, networksOfLetter)
  if (ofOne.some(({ neighbours, times }) => roomOf(neighbours) > MOST_CHARACTERS_OF_ONE * times))
    throw new Refusal('noRoomLeft')
  if (roomOf(messages) > MOST_CHARACTERS) pushOutOldest(world, messages, message)
  world.offlineMessages = messages
  return message
}

/** Strangers could fill it for good. So whichever of them takes up the most makes room, and nobody else. */
function pushOutOldest({ people }: World, messages: OfflineMessage[], { spender }: OfflineMessage): void {
  const ofStrangers = messages.filter(({ senderUid }) => isStranger(people.get(senderUid)))
  const shares = [...Map.groupBy(ofStrangers, (one) => networksOfLetter(one).at(-1)!.name).values()]
  while (roomOf(messages) > MOST_CHARACTERS) {
    const oldest = shares.reduce((most, share) => (roomOf(share) > roomOf(most) ? share : most), []).shift()
    if (!oldest || crowdAt(oldest.spender) === crowdAt(spender)) throw new Refusal('noRoomLeft')
    messages.splice(messages.indexOf(oldest), 1)
  }
}

function roomOf(messages: OfflineMessage[]): number {
  return messages.reduce((sum, { subject, text }) => sum + subject.length + text.length + 200, 0)
}

function networksOfLetter(letter: OfflineMessage): Network[] {
  const networks = networksFound.get(letter) ?? networksOf(letter.spender)
  networksFound.set(letter, networks)
  return networks
}
