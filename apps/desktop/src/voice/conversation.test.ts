/*
 * Plays one evening with three running apps, a voice server and a PulseAudio server, and listens
 * at the headsets to find out who is heard. Each person hums a tone of their own, so the loudness
 * of three frequencies tells whose voice arrives. The tests share everything and build on each
 * other: a headset unplugged in one is still gone in the next, so their order matters.
 */
import { globSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { type Headset, hasPulseAudio, newSoundServer } from '../../../../scripts/pulseaudio.ts'
import { newUserDataFolder, type RunningApp, startApp } from '../testing/app-driver.ts'
import { hum, listenForTones } from '../testing/headset-sounds.ts'
import { AudioDevicePreferencesService } from './audio-preferences.ts'

/** Who is heard can be told by what they hum. */
const TONES = { Ada: 400, Bert: 700, Cara: 1100 }
type Name = keyof typeof TONES
const NAMES = Object.keys(TONES) as Name[]
const AUDIBLE = 0.05

// Each test begins where the one before has ended.
describe.runIf(hasPulseAudio())('an evening', () => {
  const sound = newSoundServer()
  const apps = {} as Record<Name, RunningApp>
  const headsets = {} as Record<Name, Headset>
  const silence = {} as Record<Name, () => void>
  let server: VoiceServer

  beforeAll(async () => {
    vi.spyOn(console, 'info').mockReturnValue()
    server = await startVoiceServer()
    await Promise.all(NAMES.map(enter))
  })
  afterAll(async () => {
    // The apps go first, because they use the folders and servers that are taken away after them.
    await Promise.all(Object.values(apps).map((app) => app.close()))
    for (const { folder } of Object.values(apps)) rmSync(folder, { recursive: true })
    await server.close()
    await sound.close()
  })

  async function enter(name: Name): Promise<void> {
    const folder = await newUserDataFolder()
    // They are heard without a key.
    new AudioDevicePreferencesService(join(folder, 'settings')).patch({ pushToTalk: false })
    // Recordings land below HOME, where a later test looks for them, and the labels clicked below
    // are German.
    const env = { ...sound.headsetEnv(name), HOME: folder, LC_ALL: 'de_DE.UTF-8' }
    apps[name] = await startApp({ env, folder })
    await apps[name].page.waitForSelector('.app-main')
    await connect(name)
  }
  // Without a payload, the script contains the word undefined, which is a valid argument there.
  const ask = (name: Name, request: string, payload?: object) =>
    apps[name].page.evaluate(`brondal.invoke('${request}', ${JSON.stringify(payload)})`)
  const connect = (name: Name) =>
    ask(name, 'connection.connect', { address: `127.0.0.1:${server.port}`, nickname: name })
  const click = (name: Name, label: string) => apps[name].page.locator(`::-p-aria(${label})`).click()

  async function chooseFor(name: Name, person: Name, ...entries: string[]): Promise<void> {
    await apps[name].page.locator(`[role=treeitem] ::-p-text(${person})`).click({ button: 'right' })
    for (const entry of entries) await click(name, entry)
  }

  async function plugHeadsets(): Promise<void> {
    await Promise.all(
      NAMES.map(async (name) => {
        headsets[name] = await sound.plugHeadset(name)
        // The hum goes into the headset's microphone, so the headset is plugged in first. What
        // comes back ends the hum.
        silence[name] = hum(sound.address, `${name}-voice`, TONES[name])
      }),
    )
  }

  /** Waits until exactly these people are heard there. */
  async function hears(headset: string, ...expected: Name[]): Promise<void> {
    // A monitor source in PulseAudio carries what is played on its sink, here on the ears.
    const { loudness, close } = await listenForTones(sound.address, `${headset}-ears.monitor`)
    // The names come out in the order of NAMES, so the expected ones have to be passed in that
    // order too.
    const heard = () => NAMES.filter((name) => loudness(TONES[name]) > AUDIBLE)
    try {
      await soon(() => expect(heard()).toEqual(expected))
      // A busy machine drops a tone now and then, but it brings no other.
      for (let checks = 0; checks < 10; checks += 1) {
        await delay(50)
        // The comparison is turned round: a missing voice passes, an additional one fails, over
        // ten checks 50 ms apart.
        expect(expected).toEqual(expect.arrayContaining(heard()))
      }
    } finally {
      close()
    }
  }
  async function hearEachOther(): Promise<void> {
    await Promise.all([
      hears('Ada', 'Bert', 'Cara'),
      hears('Bert', 'Ada', 'Cara'),
      hears('Cara', 'Ada', 'Bert'),
    ])
  }

  test('people who came without a sound server hear each other as soon as there is one', async () => {
    await apps.Ada.page.waitForSelector('::-p-text(Du hörst niemanden)')
    await sound.start()
    // Where PulseAudio leads everybody who has no headset.
    await sound.plugHeadset('spare')
    await plugHeadsets()
    await hearEachOther()
  })

  test('a whisper reaches nobody else', async () => {
    await chooseFor('Ada', 'Bert', 'Anflüstern')
    await Promise.all([hears('Cara', 'Bert'), hears('Bert', 'Ada', 'Cara')])
    // The same entry once more ends the whisper.
    await chooseFor('Ada', 'Bert', 'Anflüstern')
    await hears('Cara', 'Ada', 'Bert')
  })

  test('whoever is turned off stays so after a new connect', async () => {
    await chooseFor('Bert', 'Ada', 'Audio', 'Lokal stumm')
    await hears('Bert', 'Cara')
    await ask('Ada', 'connection.disconnect')
    // Ada has to be gone first, or the old connection could pass for the new one below.
    await hears('Cara', 'Bert')
    await connect('Ada')
    // That Cara hears Ada proves Ada is back, so the silence at Bert's comes from his own setting.
    await Promise.all([hears('Cara', 'Ada', 'Bert'), hears('Bert', 'Cara')])
    await chooseFor('Bert', 'Ada', 'Audio', 'Lokal stumm')
    await hears('Bert', 'Ada', 'Cara')
  })

  test('another headset takes the place of one that is unplugged', async () => {
    // From here on Bert is not heard, until all headsets are plugged in again after the sound
    // server was killed.
    silence.Bert()
    await headsets.Bert.unplug()
    await hears('spare', 'Ada', 'Cara')
    await apps.Bert.page.waitForSelector('::-p-text(Du hörst jetzt über „spare-ears“)')
  })

  test('a recording holds both sides', async () => {
    const people = ['Ada', 'Cara'] as const
    for (const name of people) await click(name, 'Aufnahme starten')
    await delay(4000)
    for (const name of people) {
      await click(name, 'Aufnahme stoppen')
      await apps[name].page.waitForSelector('::-p-aria([role="dialog"])')
      await apps[name].page.keyboard.press('Enter')
      await apps[name].page.waitForSelector('::-p-text(.wav)')
    }
    // Once the hums have ended, only the files can bring these tones back.
    for (const name of people) silence[name]()
    // On a busy machine, their last tones come with gaps.
    await soon(() => Promise.all(people.map((name) => hears(name))))
    for (const name of people) {
      const [path] = globSync(join(apps[name].folder, 'Documents/**/*.wav'))
      await ask(name, 'voice.playLocalSound', { path })
    }
    // Live, nobody hears their own voice; here each hears both, so the file holds the microphone
    // as well as the speakers.
    await Promise.all(people.map((name) => hears(name, ...people)))
  })

  test('voice comes back after each end of the sound server, and nobody loses the connection', async () => {
    // The connection changes each app has logged so far. A lost connection would add lines, so
    // equal lists mean there was none.
    const states = () => NAMES.map((name) => apps[name].log().match(/\[verbindung .*connect\w+$/gm))
    const before = states()
    await sound.signal('SIGKILL')
    await sound.start()
    // A newly started sound server knows none of the headsets, so all three are plugged in anew,
    // Bert's included.
    await plugHeadsets()
    await hearEachOther()

    // A stopped process keeps its connections open and merely falls silent, so the apps have to
    // notice by themselves that no answer comes.
    await sound.signal('SIGSTOP')
    await soon(() => expect(apps.Ada.log()).toContain('does not answer'))
    await sound.signal('SIGCONT')
    await hearEachOther()
    expect(states()).toEqual(before)
  })

  test('a crowd that comes and goes drowns nobody', async () => {
    let isOver = false
    const crowd = async () => {
      while (!isOver) {
        const ids = server.scene.addClients(Array.from({ length: 10 }, () => ({ nickname: 'Guest' })))
        await delay(30)
        for (const id of ids) server.scene.removeClient(id)
        // The next ones let every window draw: a slow machine would have no time left for anybody's voice.
        await Promise.all(NAMES.map((name) => apps[name].page.evaluate('new Promise(requestAnimationFrame)')))
      }
    }
    const comingAndGoing = crowd()
    await delay(1000)
    await hearEachOther()
    isOver = true
    // The last guests have to be gone before the next test begins, and an error in the crowd would
    // surface here.
    await comingAndGoing
  })

  test('a sound server that hangs holds nobody up who leaves', async () => {
    // The server stays stopped while the apps close, so none of them may wait for its answer.
    await sound.signal('SIGSTOP')
    expect(await Promise.all(Object.values(apps).map((app) => app.close()))).toEqual([0, 0, 0])
  })
})
