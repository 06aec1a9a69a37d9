import type { SrvRecord } from 'node:dns'
import { expect, test } from 'vitest'
import { ServerAddressResolver } from './resolver.ts'

const record = (name: string, port: number, priority = 0, weight = 0): SrvRecord => ({
  name,
  port,
  priority,
  weight,
})

type Known = {
  srv?: Record<string, SrvRecord[]>
  tsdns?: Record<string, string>
  names?: Record<string, string>
}

/** A network that knows what is given here, and writes down what it was asked. */
function network({ srv = {}, tsdns = {}, names = {} }: Known) {
  const asked: string[] = []
  const answer = async <Value>(known: Record<string, Value>, question: string) => {
    asked.push(question)
    return known[question]
  }
  return {
    asked,
    lookups: {
      srv: (name: string) => answer(srv, name),
      tsdns: (server: { host: string; port: number }, host: string) =>
        answer(tsdns, `${server.host}:${server.port}?${host}`),
      namedServer: (name: string) => answer(names, name),
    },
  }
}

const atTeamSrv = { '_ts3._udp.team.example': [record('voice.example.', 4001)] }

test.each<Known & { typed: string; found: string[] }>([
  { typed: ' 10.0.0.7 ', found: ['10.0.0.7:9987 Direct'] },
  { typed: '10.0.0.7:4000', found: ['10.0.0.7:4000 Direct'] },
  { typed: '[::1]', found: ['[::1]:9987 Direct'] },
  { typed: '[::1]:4000', found: ['[::1]:4000 Direct'] },
  { typed: '[::1]:0', found: ['[::1]:0 Direct'] },
  { typed: 'localhost', found: ['localhost:9987 Direct'] },
  { typed: 'täst.example.', found: ['täst.example.:9987 Direct'] },
  { typed: 'team.example:70000', found: ['team.example:70000 Direct'] },
  { typed: 'team.example:4000', srv: atTeamSrv, found: ['team.example:4000 Direct'] },
  { typed: 'a.team.example', srv: atTeamSrv, found: ['voice.example:4001 DNS SRV'] },
  {
    typed: 'a.team.example',
    srv: { ...atTeamSrv, '_brd._udp.team.example': [record('::7', 1, 20), record('first.example', 2, 10)] },
    found: ['first.example:2 DNS SRV', '[::7]:1 DNS SRV'],
  },
  { typed: 'lounge', found: ['lounge:9987 Direct'] },
  { typed: 'lounge:70000', found: ['lounge:70000 Direct'] },
  { typed: 'lounge', names: { lounge: '10.0.0.7:4000' }, found: ['10.0.0.7:4000 Direct'] },
  { typed: 'lounge', names: { lounge: 'team.example' }, srv: atTeamSrv, found: ['voice.example:4001 SRV'] },
  { typed: 'lounge', names: { lounge: 'bar', bar: 'lounge' }, found: ['bar:9987 Direct'] },
  {
    typed: 'lounge',
    names: { lounge: 'a.b.c.example' },
    srv: { '_tsdns._tcp.b.c.example': [record('down.example', 1), record('tsdns.example.', 2)] },
    tsdns: {
      'tsdns.example:2?a.b.c.example': 'voice.example',
      'c.example:41144?a.b.c.example': '10.0.0.8:1',
    },
    found: ['voice.example:9987 TSDNS-SRV'],
  },
  {
    typed: 'lounge',
    names: { lounge: 'a.b.c.example' },
    tsdns: { 'c.example:41144?a.b.c.example': '10.0.0.8:1' },
    found: ['10.0.0.8:1 TSDNS-Direct'],
  },
])('$typed is found at $found', async ({ typed, found, ...known }) => {
  const answer = await new ServerAddressResolver(network(known).lookups).resolve(typed)
  expect(answer.map(({ addr, source }) => `${addr} ${source}`)).toEqual(found)
})

test('a host is asked for by its own name and its domain, an address with a port not at all', async () => {
  const { asked, lookups } = network({})
  const resolver = new ServerAddressResolver(lookups)
  await resolver.resolve('a.team.example.')
  await resolver.resolve('a.team.example:4000')
  expect(asked).toEqual([
    '_brd._udp.a.team.example',
    '_brd._udp.team.example',
    '_ts3._udp.a.team.example',
    '_ts3._udp.team.example',
  ])
})

test('only an empty address and an ended wait fail', async () => {
  const resolver = new ServerAddressResolver(network({}).lookups)
  await expect(resolver.resolve(' ')).rejects.toThrow('empty address')
  await expect(resolver.resolve('localhost', AbortSignal.abort(new Error('closed')))).rejects.toThrow(
    'closed',
  )
})
