import { signDocument } from '@brondal/community-server/accounts/signing-key.ts'
import { newLoginKey, publicLoginKey } from '@brondal/forum-trust/login-key.ts'
import { expect, test } from 'vitest'
import { connectTestClient, type TestAccount, type TestClient } from '../testing/test-client.ts'
import { serverWith } from '../testing/test-server.ts'

const HOUR = 60 * 60 * 1000

test('whoever proves an account is a person like any other, and others learn whose account it is', async () => {
  const { server } = await serverWith([])
  const data = { user_id: 12, user_name: 'Ada Byron', is_staff: true, user_groups: [5] }
  const ada = await connectTestClient(server.port, 'Ada', { identity: await signed(data) })
  // The first one on a new server is its administrator.
  await ada.ask('serveredit', {
    virtualserver_name: 'Home',
    virtualserver_needed_identity_security_level: 60,
  })
  const [me] = await ada.ask('whoami')

  const back = await connectTestClient(server.port, 'Ada', {
    identity: await signed({ user_id: '12', user_name: 'Ada Lovelace' }),
    init: { client_forum_data: '{"user_id":7}', client_duderav_id: 7, client_duderav_flags: 6 },
  })
  expect((await ada.hears('notifycliententerview'))[0]).toMatchObject({
    client_duderav_name: 'Ada Byron',
    client_duderav_flags: '6',
  })
  expect((await ada.hears('notifycliententerview'))[0]).toMatchObject({
    clid: `${back.id}`,
    client_unique_identifier: me!.client_unique_identifier,
    client_duderav_id: '12',
    client_duderav_name: 'Ada Lovelace',
    client_duderav_flags: '0',
  })
  const told = JSON.stringify([ada.heard, back.heard])
  for (const secret of ['data_age', 'user_id']) expect(told).not.toContain(secret)
})

test('the document counts to the last blank, for two days, and with the key of its login alone', async () => {
  const { server } = await serverWith([])
  const good = await signed({ user_id: 1 })
  const attempts: [TestAccount, string][] = [
    [{ ...good, data: good.data.trimStart() }, '4099'],
    [{ ...good, data: good.data.replace('"user_id":1', '"user_id":2') }, '4099'],
    [{ ...good, proof: '' }, '4099'],
    [await signed({ user_id: 1, data_age: Date.now() - 49 * HOUR }), '4100'],
    [await signed({ user_id: 1, data_age: undefined }), '4100'],
    [await signed({ user_id: 1, login_key: undefined }), '4100'],
    // What every server has that Ada has visited.
    [{ ...good, loginKey: newLoginKey() }, '4099'],
    [await signed({ user_name: 'Nobody' }), '4096'],
    [{ ...good, data: 'Ada' }, '4096'],
  ]
  for (const [identity, error] of attempts) {
    await expect(connectTestClient(server.port, 'Eve', { identity })).rejects.toThrow(error)
  }
  await connectTestClient(server.port, 'Ada', { identity: good })
})

test('an older program, which signs nothing, tells people to update it', async () => {
  const { server } = await serverWith([])
  const { data, proof } = await signed({ user_id: 1 })
  const heard: TestClient['heard'] = []
  const attempt = connectTestClient(server.port, 'Ada', { identity: { data, proof }, heard })
  await expect(attempt).rejects.toThrow('4098')
  expect(heard.find(({ name }) => name === 'notifyclientpoke')?.rows[0]?.msg).toMatch(/update it/)
})

async function signed(document: object): Promise<TestAccount> {
  const loginKey = newLoginKey()
  const login = { data_age: Date.now(), login_key: publicLoginKey(loginKey) }
  const data = `  ${JSON.stringify({ ...login, ...document })}`
  return { data, proof: await signDocument(data), loginKey }
}
