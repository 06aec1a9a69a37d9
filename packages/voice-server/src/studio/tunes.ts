/** Old melodies that belong to everybody, written down as notes. */
export type Tune = {
  title: string
  origin: string
  beatMs: number
  /** What sounds together: notes as "a4", those of several beats as "a4*1.5", and "-" where a voice is silent. */
  voices: string[]
}

const JACQUES =
  'c5 d5 e5 c5 c5 d5 e5 c5 e5 f5 g5*2 e5 f5 g5*2 g5*.5 a5*.5 g5*.5 f5*.5 e5 c5 g5*.5 a5*.5 g5*.5 f5*.5 e5 c5 ' +
  'c5 g4 c5*2 c5 g4 c5*2'
const octaveLower = (notes: string) =>
  notes.replace(/([a-g]#?)(\d)/g, (_, name, octave) => `${name}${octave - 1}`)

export const TUNES = {
  joy: {
    title: 'Ode to Joy',
    origin: 'Ludwig van Beethoven, 1824',
    beatMs: 480,
    voices: [
      'e5 e5 f5 g5 g5 f5 e5 d5 c5 c5 d5 e5 e5*1.5 d5*.5 d5*2 e5 e5 f5 g5 g5 f5 e5 d5 c5 c5 d5 e5 d5*1.5 c5*.5 c5*2 ' +
        'd5 d5 e5 c5 d5 e5*.5 f5*.5 e5 c5 d5 e5*.5 f5*.5 e5 d5 c5 d5 g4*2 ' +
        'e5 e5 f5 g5 g5 f5 e5 d5 c5 c5 d5 e5 d5*1.5 c5*.5 c5*4',
      'c4*4 g3*4 a3*4 g3*4 c4*4 g3*4 a3*4 g3*2 c4*2 g3*2 c4*2 g3*2 c4*2 g3*2 e3*2 a3 d4 g3*2 ' +
        'c4*4 g3*4 a3*4 g3*2 c4*4',
    ],
  },
  greensleeves: {
    title: 'Greensleeves',
    origin: 'England, about 1580',
    beatMs: 290,
    voices: [
      'a4 c5*2 d5 e5*1.5 f5*.5 e5 d5*2 b4 g4*1.5 a4*.5 b4 c5*2 a4 a4*1.5 g#4*.5 a4 b4*2 g#4 e4*2 a4 ' +
        'c5*2 d5 e5*1.5 f5*.5 e5 d5*2 b4 g4*1.5 a4*.5 b4 c5*1.5 b4*.5 a4 g#4*1.5 f#4*.5 g#4 a4*6 ' +
        'g5*3 g5*1.5 f#5*.5 e5 d5*2 b4 g4*1.5 a4*.5 b4 c5*2 a4 a4*1.5 g#4*.5 a4 b4*2 g#4 e4*3 ' +
        'g5*3 g5*1.5 f#5*.5 e5 d5*2 b4 g4*1.5 a4*.5 b4 c5*1.5 b4*.5 a4 g#4*1.5 f#4*.5 g#4 a4*6',
      '- a3*3 e4*3 g3*3 d4*3 a3*3 e4*3 e3*3 b3*3 a3*3 e4*3 g3*3 d4*3 a3*3 e3*3 a3*6 ' +
        'c4*3 g4*3 g3*3 d4*3 a3*3 e4*3 e3*3 b3*3 c4*3 g4*3 g3*3 d4*3 a3*3 e3*3 a3*6',
    ],
  },
  jacques: {
    title: 'Frère Jacques',
    origin: 'France, about 1780',
    beatMs: 430,
    // A round: the second voice begins two bars later.
    voices: [`${JACQUES} ${JACQUES}`, `-*8 ${octaveLower(`${JACQUES} ${JACQUES}`)}`],
  },
} satisfies Record<string, Tune>
export type TuneName = keyof typeof TUNES

/** Times are in milliseconds. */
export type Note = { at: number; hertz: number }

const SEMITONES: Record<string, number> = { c: -9, d: -7, e: -5, f: -4, g: -2, a: 0, b: 2 }
const LAST_NOTE_FADES_MS = 1500

export function notesOf({ voices, beatMs }: Tune): { notes: Note[]; durationMs: number } {
  const notes: Note[] = []
  let end = 0
  for (const voice of voices) {
    let at = 0
    for (const word of voice.split(' ')) {
      const [name, beats = '1'] = word.split('*') as [string, string?]
      if (name !== '-') notes.push({ at, hertz: hertzOf(name) })
      at += Number(beats) * beatMs
    }
    end = Math.max(end, at)
  }
  notes.sort((a, b) => a.at - b.at)
  return { notes, durationMs: Math.round(end + LAST_NOTE_FADES_MS) }
}

function hertzOf(name: string): number {
  const semitones = SEMITONES[name[0]!]! + (name[1] === '#' ? 1 : 0) + 12 * (Number(name.at(-1)) - 4)
  return 440 * 2 ** (semitones / 12)
}
