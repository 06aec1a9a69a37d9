import type { SpatialStateUpdate } from '@brondal/shared/spatial-voice/records.ts'
import { type ComponentProps, useEffect, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useAttempt } from '../controls/use-attempt.ts'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { NumberInput } from '../dialogs/NumberInput.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { useClientStore } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import { walkTreeClients } from '../store/walk-tree.ts'
import { Grid } from './Grid.tsx'
import './spatial-voice.css'

/** A plugin moves people all the time. */
const LOOK_EVERY_MS = 200

/** Where people stand around us: people place them, or a plugin does. */
export function Spatial3dDialog({ onClose }: DialogProps<true>) {
  const t = useT()
  const state = useClientStore(({ spatialState }) => spatialState)
  const [error, attempt] = useAttempt()
  const [selectedId, select] = useState<number>()
  const [hasLabels, setLabels] = useState(true)
  const [radius, setRadius] = useState(5)
  const [angleStep, setAngleStep] = useState(25)
  useFreshState()
  if (!state) return null

  const { clients, pluginLocked: isLocked } = state
  const selected = clients.find(({ clientId }) => clientId === selectedId)
  const update = (changes: SpatialStateUpdate) =>
    attempt(async () =>
      useClientStore.setState({ spatialState: await brondalInvoke('voice.updateSpatialState', changes) }),
    )
  const place = (clientId: number, uiX: number, uiZ: number) => {
    // It stands there at once, and not only with the answer.
    const moved = clients.map((one) => (one.clientId === clientId ? { ...one, uiX, uiZ } : one))
    useClientStore.setState({ spatialState: { ...state, clients: moved } })
    return update({ clients: [{ clientId, uiX, uiZ }] })
  }
  const hint = isLocked ? 'pluginControlsHint' : state.enabled ? 'pluginLocked' : 'defaultHint'

  return (
    <ModalDialog title={t('spatial3d.title')} icon="client-soundpack" width={620} onClose={onClose}>
      <div className="spatial-voice">
        <Grid
          people={clients}
          selectedId={selected?.clientId}
          isLocked={isLocked}
          hasLabels={hasLabels}
          onSelect={select}
          onPlace={place}
        />
        <div className="choices">
          <label className="field">
            {t('spatial3d.selectClient')}
            <select
              value={selected?.clientId ?? ''}
              onChange={({ target }) => select(Number(target.value) || undefined)}
            >
              <option value="">—</option>
              {clients.map(({ clientId, nickname }) => (
                <option key={clientId} value={clientId}>
                  {nickname || clientId}
                </option>
              ))}
            </select>
          </label>
          <button
            type="button"
            disabled={isLocked || !selected}
            onClick={() => place(selected!.clientId, 0, 0)}
          >
            {t('spatial3d.centerSelected')}
          </button>
          <button type="button" disabled={isLocked} onClick={() => update({ centerAll: true })}>
            {t('spatial3d.centerAll')}
          </button>
          <button
            type="button"
            disabled={isLocked}
            onClick={() => update({ arrangeAroundMe: { radius, angleStep } })}
          >
            {t('spatial3d.arrangeAroundMe')}
          </button>
          <NumberField
            label={t('spatial3d.radius')}
            value={radius}
            max={10}
            disabled={isLocked}
            onChange={setRadius}
          />
          <NumberField
            label={t('spatial3d.angle')}
            value={angleStep}
            max={180}
            disabled={isLocked}
            onChange={setAngleStep}
          />
          <label className="check">
            <input type="checkbox" checked={hasLabels} onChange={() => setLabels(!hasLabels)} />
            {t('spatial3d.arrangeLabels')}
          </label>
        </div>
      </div>
      <p className={state.enabled ? undefined : 'muted'}>{t(`spatial3d.${hint}`)}</p>
      <ErrorMessage>{error}</ErrorMessage>
    </ModalDialog>
  )
}

function NumberField({ label, ...input }: { label: string } & ComponentProps<typeof NumberInput>) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the number input is one.
    <label className="field">
      {label}
      <NumberInput {...input} min={1} />
    </label>
  )
}

/** People come and go while the dialog is open. */
function useFreshState(): void {
  const people = useClientStore(({ tree }) => {
    const names: string[] = []
    walkTreeClients(tree, ({ id, meta }) => names.push(`${id} ${meta?.nickname}`))
    return names.join('\n')
  })
  const isLocked = useClientStore(({ spatialState }) => !!spatialState?.pluginLocked)
  useEffect(() => {
    let isThere = true
    const read = async () => {
      const spatialState = await brondalInvoke('voice.getSpatialState')
      if (isThere) useClientStore.setState({ spatialState })
    }
    read().catch(console.error)
    const timer = isLocked ? setInterval(() => read().catch(console.error), LOOK_EVERY_MS) : undefined
    return () => {
      isThere = false
      clearInterval(timer)
    }
  }, [people, isLocked])
}
