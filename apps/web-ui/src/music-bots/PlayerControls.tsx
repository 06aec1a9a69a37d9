/*
 * Draws the playback buttons and the steps back and forward. The buttons send a plain command
 * through `controlBot`, while a step works out a position in milliseconds and sends it through
 * `seekBot`. Neither changes the bot here: the controls follow whatever `bot` they are given next.
 */
import type { BotInfo } from '@brondal/shared/music-bots/records.ts'
import { useId, useState } from 'react'
import { NumberInput } from '../dialogs/NumberInput.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useClientStore } from '../store/client-store.ts'
import { isLive } from './song.ts'

/**
 * In seconds, as is the field; only `step` turns them into milliseconds.
 */
const USUAL_STEP_S = 10

/**
 * Play and pause both stay in place whatever the state, so no button changes its meaning under the
 * pointer. `GLYPHS` may stand further down, since it is filled before anything is drawn.
 */
export function PlayerControls({ bot }: { bot: BotInfo }) {
  const t = useT()
  const { controlBot } = useClientStore.getState()
  return (
    <div className="player-controls">
      <fieldset aria-label={t('duradAro.playbackAria')}>
        <Button
          name={t('duradAro.previousTitle')}
          glyph={GLYPHS.previous}
          act={() => controlBot('previous')}
        />
        <Button name={t('duradAro.play')} glyph={GLYPHS.play} act={() => controlBot('play')} />
        <Button name={t('duradAro.pause')} glyph={GLYPHS.pause} act={() => controlBot('pause')} />
        <Button name={t('duradAro.stop')} glyph={GLYPHS.stop} act={() => controlBot('stop')} />
        <Button name={t('duradAro.nextTitle')} glyph={GLYPHS.next} act={() => controlBot('next')} />
      </fieldset>
      <SeekSteps bot={bot} />
    </div>
  )
}

/** A stream has none. Their place stays free: what stands below does not move with each song. */
function SeekSteps({ bot }: { bot: BotInfo }) {
  const t = useT()
  const fieldId = useId()
  // The length is kept while the component stays mounted, also through a stream, because
  // `SeekSteps` then only gets a class and is not taken away. An emptied field or a zero falls
  // back to 10, so a step always leads somewhere.
  const [seconds, setSeconds] = useState(USUAL_STEP_S)
  const { seekBot } = useClientStore.getState()
  // Counts from the position of this render, which the player moves on each second. From 4,000 ms
  // with 10 seconds, forward asks for 14,000, and back asks for 0 instead of -6,000. Only the
  // beginning is a limit here; the end of the song is not checked.
  const step = (direction: 1 | -1) => seekBot(Math.max(0, bot.replayIndex + direction * seconds * 1000))
  return (
    <fieldset aria-label={t('duradAro.seekAria')} className={isLive(bot) ? 'missing' : undefined}>
      <button
        type="button"
        className="quiet"
        title={t('duradAro.rewind')}
        aria-label={t('duradAro.rewind')}
        onClick={() => step(-1)}
      >
        <SpriteIcon id="client-arrow_left" />
      </button>
      <label className="muted" htmlFor={fieldId}>
        {t('duradAro.seekStep')}
      </label>
      <NumberInput
        id={fieldId}
        value={seconds}
        max={120}
        onChange={(typed) => setSeconds(typed || USUAL_STEP_S)}
      />
      <button
        type="button"
        className="quiet"
        title={t('duradAro.forward')}
        aria-label={t('duradAro.forward')}
        onClick={() => step(1)}
      >
        <SpriteIcon id="client-arrow_right" />
      </button>
    </fieldset>
  )
}

/** In a square of 16. */
const GLYPHS = {
  previous: 'M3 3h2v10H3zM13 3v10L6 8z',
  play: 'M4 2.5v11L13.5 8z',
  pause: 'M4 3h3v10H4zM9 3h3v10H9z',
  stop: 'M3.5 3.5h9v9h-9z',
  next: 'M11 3h2v10h-2zM3 3v10l7-5z',
}

/**
 * The name serves as tooltip and as label, since the drawing is hidden from screen readers.
 * `currentColor` lets the glyph follow the button's text colour.
 */
function Button({ name, glyph, act }: { name: string; glyph: string; act(): void }) {
  return (
    <button type="button" className="quiet" title={name} aria-label={name} onClick={act}>
      <svg className="icon" width={16} height={16} aria-hidden="true">
        <path d={glyph} fill="currentColor" />
      </svg>
    </button>
  )
}
