import { record } from '@brondal/serving/records/record.ts'
import { expect, test } from 'vitest'
import { openCommunity } from '../community.ts'
import { accountWithPassword, addAccount, openAccount } from './accounts.ts'

const ada = { username: 'Ada', password: 'correct horse' }
const HOME = '2001:db8:7:100::1'
const NEXT_DOOR = '2001:db8:7:200::1'

test('whoever knows the password gets in from where they have been before, whatever strangers guess', async () => {
  const community = await openCommunity(undefined, () => {})
  const { id } = await openAccount(community, ada, HOME)
  const guess = (from: string) => community.attempts.guess(`#${id}`, from)
  while (guess(NEXT_DOOR));
  const logIn = (from: string) => accountWithPassword(community, 'Ada', ada.password, from)
  // She has given no e-mail address.
  await expect(accountWithPassword(community, ' ', ada.password, HOME)).rejects.toThrow('account.wrongLogin')
  // More than anybody may guess.
  await Promise.all(Array.from({ length: 22 }, () => logIn(HOME)))
  await expect(logIn(NEXT_DOOR)).rejects.toThrow('account.tooManyAttempts')
})

test('no new account looks like another, and whoever has one keeps it', async () => {
  const community = await openCommunity(undefined, () => {})
  const open = (username: string) => openAccount(community, { ...ada, username }, HOME)
  await open('Ada')
  // From a time when that was possible.
  const double = record({ ...(await open('Bert')), username: 'Аdа' })
  addAccount(community, double)
  await open('Alice')
  for (const username of ['Adа', 'АDA', 'Ａda', 'Adⲁ', 'АLICE'])
    await expect(open(username)).rejects.toThrow('account.nameAlike')
  expect(await accountWithPassword(community, 'аdа', ada.password, HOME)).toBe(double)
  expect((await accountWithPassword(community, 'ada', ada.password, HOME)).username).toBe('Ada')
})

test('everybody can open an account under their own name', async () => {
  const community = await openCommunity(undefined, () => {})
  const names = ['प्रिया', 'ශ්‍රීමාලි', 'ນ້ອຍ', 'ကျော်ကျော်', 'སྒྲོལ་མ', 'مُحَمَّد', 'علی‌رضا', 'Bjᛟrn']
  for (const username of names)
    expect(await openAccount(community, { ...ada, username }, HOME)).toMatchObject({ username })
  for (const username of ['\u0301\u0301', 'A\u200dda', 'A da', 'ㅤㅤ'])
    await expect(openAccount(community, { ...ada, username }, HOME)).rejects.toThrow('account.nameInvalid')
})

test('nobody waits for a name or a password with accents without end', async () => {
  const community = await openCommunity(undefined, () => {})
  const endless = `a${'\u0300'.repeat(100_000)}${'\u0316'.repeat(100_000)}`
  const begin = performance.now()
  await expect(openAccount(community, { ...ada, username: endless }, HOME)).rejects.toThrow()
  for (const [name, password] of [
    [endless, 'x'],
    ['Ada', endless],
  ])
    await expect(accountWithPassword(community, name!, password!, HOME)).rejects.toThrow('account.wrongLogin')
  expect(performance.now() - begin).toBeLessThan(5_000)
})

test('nobody opens accounts without end, and that keeps out nobody else', async () => {
  const community = await openCommunity(undefined, () => {})
  while (community.attempts.newAccounts(HOME).spend());
  await expect(openAccount(community, ada, HOME)).rejects.toThrow('account.tooManyNew')
  expect(await openAccount(community, ada, '192.0.2.1')).toMatchObject({ username: 'Ada' })
})
