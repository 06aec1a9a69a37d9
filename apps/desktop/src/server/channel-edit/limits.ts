/*
 * Turns the server's refusal of an overlong text into a failure that names the field and its
 * limit, and throws other errors on as they are.
 */
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { commandErrorId } from '../../protocol/errors.ts'

const TEXT_TOO_LONG = 1541

const FIELDS = new Map<string, TextKey>([
  ['channel_name', 'channelEdit.field.name'],
  ['channel_topic', 'channelEdit.field.topic'],
  ['channel_description', 'channelEdit.field.description'],
  ['channel_name_phonetic', 'channelEdit.field.phoneticName'],
])

/** Tells people which text is too long for the server, and how long it may be. */
export function explainTooLong(error: unknown): never {
  // 'channel_topic=255' gives the property and the limit '255'. Object() lets even null be read
  // here, and a text of another form leaves no field.
  const [, property = '', limit] = /^(\w+)=(\d+)$/.exec(String(Object(error).extraMsg)) ?? []
  const field = FIELDS.get(property)
  if (commandErrorId(error) !== TEXT_TOO_LONG || !field) throw error
  throw new Failure('channelEdit.tooLong', { field: t(field), limit }, { cause: error })
}
