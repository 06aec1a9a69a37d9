import type { SpatialStateUpdate } from '@brondal/shared/spatial-voice/records.ts'
import { useEffect } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useAttempt } from '../controls/use-attempt.ts'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { NumberField } from '../dialogs/NumberField.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { useClientStore } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import { walkTreeClients } from '../store/walk-tree.ts'
import { type SpatialChoices, USUAL } from './choices.ts'
import { Grid } from './Grid.tsx'
import './spatial-voice.css'

/** A plugin moves people all the time. */
const LOOK_EVERY_MS = 200

/** Where people stand around us: people place them, or a plugin does. */
export function Spatial3dDialog({ onClose }: DialogProps<true>) {
  const t = useT()
  const state = useClientStore(({ spatialState }) => spatialState)
  const [error, attempt] = useAttempt()
  const { selectedId, hasLabels, isTest, radius, angleStep } = useClientStore(
    ({ spatialChoices }) => spatialChoices,
  )
  useFreshState()
  if (!state) return null

  const { clients, pluginLocked: isLocked } = state
  const choose = (changes: Partial<SpatialChoices>) =>
    useClientStore.setState(({ spatialChoices }) => ({ spatialChoices: { ...spatialChoices, ...changes } }))
  const select = (selectedId?: number) => choose({ selectedId })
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
              disabled={isLocked}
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
          {/* Under a plugin, people are still found here. */}
          <div className="people">
            {clients.map(({ clientId, nickname }) => (
              <Check
                key={clientId}
                label={nickname || String(clientId)}
                checked={clientId === selectedId}
                onChange={() => select(clientId)}
              />
            ))}
          </div>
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
          <div className="numbers">
            <NumberField
              label={t('spatial3d.radius')}
              value={radius}
              min={1}
              max={10}
              usual={USUAL.radius}
              onChange={(radius) => choose({ radius })}
            />
            <NumberField
              label={t('spatial3d.angle')}
              value={angleStep}
              min={1}
              max={180}
              usual={USUAL.angleStep}
              onChange={(angleStep) => choose({ angleStep })}
            />
          </div>
          <Check
            label={t('spatial3d.testMode')}
            checked={isTest}
            onChange={() => choose({ isTest: !isTest })}
          />
        </div>
        <div className="options">
          <Check label={t('spatial3d.pluginLocked')} checked={state.enabled} />
          <Check
            label={t('spatial3d.arrangeLabels')}
            checked={hasLabels}
            onChange={() => choose({ hasLabels: !hasLabels })}
          />
        </div>
      </div>
      <p className="muted">{t(isLocked ? 'spatial3d.pluginControlsHint' : 'spatial3d.defaultHint')}</p>
      <ErrorMessage>{error}</ErrorMessage>
    </ModalDialog>
  )
}

/** Without `onChange`, it only tells. */
function Check({ label, checked, onChange }: { label: string; checked: boolean; onChange?(): void }) {
  return (
    <label className="check">
      <input type="checkbox" checked={checked} disabled={!onChange} onChange={onChange} />
      {label}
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
