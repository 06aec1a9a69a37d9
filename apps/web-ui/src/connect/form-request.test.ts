// @vitest-environment jsdom
import { LOCALES } from '@brondal/shared/i18n/languages.ts'
import { loadTranslator } from '@brondal/shared/i18n/translator.ts'
import { beforeEach, expect, test } from 'vitest'
import { saveLastNickname } from '../identity/nickname.ts'
import { buildConnectRequest, chooseProfile, firstNickname, type Profiles } from './form-request.ts'

const identities = [
  { id: 'a', name: 'Ada', securityLevel: 8 },
  { id: 'b', name: 'Standard Identität', securityLevel: 8 },
]
const forum = { username: 'forum-ada', userId: 7, verified: true }
const profiles: Profiles = { identities, activeId: 'b', forum }

beforeEach(() => localStorage.clear())

test.each([
  { when: 'nothing was chosen yet', last: null, known: profiles, profile: 'b', nickname: 'Marlene' },
  { when: 'an identity was chosen', last: 'a', known: profiles, profile: 'a', nickname: 'Ada' },
  { when: 'that identity is gone', last: 'c', known: profiles, profile: 'b', nickname: 'Marlene' },
  {
    when: 'the forum account was chosen',
    last: 'forum-7',
    known: profiles,
    profile: 'forum-7',
    nickname: 'forum-ada',
  },
  {
    when: 'the login of the forum account has run out',
    last: 'forum-7',
    known: { ...profiles, forum: null },
    profile: 'forum-7',
    nickname: 'Marlene',
  },
])('who people are when $when', ({ last, known, profile, nickname }) => {
  saveLastNickname('Marlene')
  expect(chooseProfile(known, last)).toBe(profile)
  expect(firstNickname(profile, known)).toBe(nickname)
})

test.each(LOCALES)('whoever has not named their identity is asked for a nickname (%s)', async (locale) => {
  const { t } = await loadTranslator(locale)
  for (const name of [t('identity.defaultName'), t('identity.newName')]) {
    const identity = { id: 'a', name, securityLevel: 8 }
    expect(firstNickname('a', { identities: [identity], activeId: 'a', forum: null })).toBe('')
  }
})

test('the server gets what was typed, and no empty privilege key', () => {
  const typed = { password: ' ', defaultChannel: ' Lobby ', channelPassword: '' }
  const fields = {
    ...typed,
    address: ' [2001:db8::1]:9987 ',
    nickname: ' Ada ',
    privilegeKey: ' ',
    profile: 'a',
  }
  expect(buildConnectRequest(fields, profiles, true)).toEqual({
    ...typed,
    address: '[2001:db8::1]:9987',
    nickname: 'Ada',
    identityId: 'a',
    useForumIdentity: false,
    newTab: true,
  })
  const asForum = (account: typeof forum | null) =>
    buildConnectRequest({ ...fields, profile: 'forum-7' }, { ...profiles, forum: account }, false)
  for (const account of [forum, null])
    expect(asForum(account)).toMatchObject({ identityId: 'b', useForumIdentity: true })
  const other = { ...forum, userId: 8 }
  expect(asForum(other)).toMatchObject({ identityId: 'forum-7', useForumIdentity: false })
})

test('a pasted link brings its passwords along, but no better ones than people typed', () => {
  const link = ' ts3server://voice.example?port=9988&password=old&channel=Lobby&token=key '
  const typed = { password: 'new', defaultChannel: '', channelPassword: '', privilegeKey: '' }
  const request = buildConnectRequest(
    { address: link, nickname: 'Ada', profile: 'a', ...typed },
    profiles,
    false,
  )
  const wanted = { password: 'new', defaultChannel: 'Lobby', privilegeKey: 'key' }
  expect(request).toMatchObject({ address: 'voice.example:9988', ...wanted })
})
