import { expect, test } from 'vitest'
import { LANGUAGES, LOCALES, type LocaleCode } from '../languages.ts'
import { de as sentences } from '../sentences/de.ts'
import type { TextKey } from '../translator.ts'
import { de } from './de.ts'
import { en } from './en.ts'
import { SETTLED_TEXTS } from './settled-texts.ts'

/** These are put right behind another text, so they bring the blank between the two. */
const SUFFIXES: TextKey[] = [
  'about.updateChannelBetaOnly',
  'audioDialog.defaultSuffix',
  'channelEdit.encryptionForcedOff',
  'channelEdit.encryptionForcedOn',
  'channelFiles.selectedCount',
  'common.comingSoon',
  'common.until',
  'connect.forumIdentitySuffix',
  'connect.forumPremiumSuffix',
  'connect.forumStaffSuffix',
  'extensions.bundled',
  'extensions.installed',
  'extensions.notLoaded',
  'profiles.activeSuffix',
  'profiles.defaultSuffix',
  'profiles.invalidSuffix',
  'serverNicknames.expiryDays',
  'settings.sounds.importedSuffix',
  'whisperLists.includeSubchannels',
]

/** Letters of a neighbour's alphabet that look or sound alike. */
const FOREIGN_LETTERS: { [Locale in LocaleCode]?: RegExp } = {
  ru: /[іїєўґ]/i,
  be: /[ищъїєґ]/i,
  fa: /[يىك]/,
}

const placeholders = (text: string) => text.match(/\{\w+\}/g)?.sort() ?? []
const breaks = (text: string) => text.match(/[\n\t]/g) ?? []

test.each(LOCALES.filter((locale) => LANGUAGES[locale].load))(
  'the texts of "%s" can stand where the English ones do',
  async (locale) => {
    const { isWhole, load } = LANGUAGES[locale]
    const texts = await load!()
    const rows = Object.entries(texts) as [TextKey, string][]
    const misfits = rows.filter(([key, text]) => {
      const names = placeholders(text)
      return (
        new Set(names).size !== names.length ||
        names.join() !== placeholders(en[key]).join() ||
        breaks(text).join() !== breaks(en[key]).join() ||
        text.trimStart() !== text.slice(SUFFIXES.includes(key) ? 1 : 0) ||
        text.trimEnd() !== text ||
        FOREIGN_LETTERS[locale]?.test(text) ||
        // It would read English anyway.
        (!isWhole && text === en[key])
      )
    })
    expect(misfits).toEqual([])
    expect({ ...en, ...texts }).toMatchObject(SETTLED_TEXTS[locale] ?? {})
  },
)

test('German and English are translated throughout', () => {
  const keys = (Object.keys(de) as TextKey[]).filter((key) => !(key in sentences))
  // Names, numbers and words that both languages share. More would be a forgotten text.
  expect(keys.filter((key) => de[key] === en[key])).toHaveLength(201)
  expect(keys.filter((key) => en[key] === '')).toEqual(['channelFiles.fileSuffixSingular'])
})
