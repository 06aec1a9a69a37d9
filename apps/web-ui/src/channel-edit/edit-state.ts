import type { IncompleteChannel } from '@brondal/shared/channel-edit/records.ts'
import { NEEDED_POWERS, type NeededPower } from '@brondal/shared/channels/needed-powers.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { create } from 'zustand'
import type { AskTab } from '../bridge/brondal.ts'
import { mayReplaceDescription } from '../channel-description/may-replace.ts'
import { t } from '../i18n/language.ts'
import { begunBefore } from '../page/begun.ts'
import { useClientStore } from '../store/client-store.ts'
import type { ChannelEditTarget } from './address.ts'
import {
  type ChannelEditForm,
  defaultDetails,
  POWER_KEY_PREFIX,
  rebaseChannelEditForm,
  touchedSince,
} from './form.ts'
import { buildChangedEditPayload, buildCreatePayload, editPayloadHasChanges } from './payload.ts'
import { placeToSend } from './siblings.ts'

export const CHANNEL_EDIT_TABS = ['standard', 'audio', 'permissions', 'advanced'] as const
type ChannelEditTab = (typeof CHANNEL_EDIT_TABS)[number]

type State = {
  /** Of this editor alone: what comes back from other windows names it. */
  id: string
  target: ChannelEditTarget
  tab: ChannelEditTab
  form: ChannelEditForm
  /** As the server has it, by all that we know. */
  baseline: ChannelEditForm
  /** What people have changed in the form since it was last loaded or saved. */
  touched: ReadonlySet<string>
  /** A new one: servers tell none. */
  password: string
  isDirty: boolean
  /** The server's own answer is still to come. Until then nothing can be saved. */
  isLoading: boolean
  isSaving: boolean
  error: string
  /** What the whole server does with voice: 0 leaves it to the channels, 1 encrypts none, 2 all. */
  encryptionMode: number
}

export type ChannelEdit = State & {
  load(): Promise<void>
  show(tab: ChannelEditTab): void
  change(changes: Partial<ChannelEditForm>): void
  changePower(power: NeededPower, value: number): void
  changePassword(password: string): void
  /** Answers whether the window has done its work. One that stays open shows what the server has made of it. */
  save(options?: { staysOpen: boolean }): Promise<boolean>
}

/** What another page needs to go on. */
export const begunIn = ({ id, form, touched, password, isDirty }: ChannelEdit) => ({
  ...{ id, form, password, isDirty },
  touched: [...touched],
})

type UseChannelEdit = ReturnType<typeof createChannelEdit>

/** The window of a new channel gets another address as soon as there is one, and goes on with the same editor. */
let goesOn: UseChannelEdit | undefined

/** The editor for what the window shows. */
export function openChannelEdit(ask: AskTab, target: ChannelEditTarget): UseChannelEdit {
  const isMeant = goesOn && goesOn.getState().target.channelId === target.channelId
  const useEdit = isMeant ? goesOn! : createChannelEdit(ask, target)
  goesOn = undefined
  return useEdit
}

/** A channel while people edit it, or before there is one. Nothing is sent until they say so. */
function createChannelEdit(ask: AskTab, target: ChannelEditTarget) {
  const begun = begunBefore<ReturnType<typeof begunIn>>(window.location.hash)
  const useEdit = create<ChannelEdit>()((set, get) => {
    const touch = (fields: string[]) =>
      set(({ touched }) => ({ touched: new Set([...touched, ...fields]), isDirty: true }))

    function adopt(loaded: ChannelEditForm) {
      // The tree tells where the channel stands.
      const baseline = { ...loaded, orderAfterChannelId: undefined }
      set(({ form, touched }) => ({ baseline, form: rebaseChannelEditForm(form, baseline, touched) }))
    }

    const loadDetails = async (channelId: string, refresh: boolean) =>
      adopt(await ask('connection.getChannelEditDetails', { channelId, refresh }))

    /** What people have typed since then is for the next time. */
    function noteSaved(sent: { channel: ChannelEditForm; form: ChannelEditForm; password: string }) {
      const { form, touched: before, password: typed } = get()
      const touched = touchedSince(sent.form, form, before)
      const password = typed === sent.password ? '' : typed
      set({ baseline: sent.channel, touched, password, isDirty: touched.size > 0 || password !== '' })
    }

    const showSaved = () =>
      loadDetails(get().target.channelId!, true).catch((error) => set({ error: errorText(error) }))

    async function loadServerSettings() {
      const properties = await ask('connection.getEditableServerProperties').catch(() => null)
      if (!properties) return
      set({ encryptionMode: properties.virtualserver_codec_encryption_mode })
      // Whatever a new channel gets anyway needs no right.
      const deleteDelay = properties.virtualserver_channel_temp_delete_delay_default
      if (get().target.mode === 'create') adopt({ ...get().baseline, deleteDelay })
    }

    async function loadType() {
      const channelType = await ask('connection.getNewChannelType').catch(() => null)
      if (channelType) adopt({ ...get().baseline, channelType })
    }

    /** The channel is there, and once more "create" would make another one. */
    async function goOnWith({ channelId, error }: IncompleteChannel) {
      const { name, neededPowers } = get().baseline
      const target: ChannelEditTarget = { mode: 'edit', channelId, name: name.trim() }
      set({ target, error, isLoading: true })
      touch(NEEDED_POWERS.filter((power) => neededPowers[power] > 0).map((power) => POWER_KEY_PREFIX + power))
      goesOn = useEdit
      await ask('app.openChannelEditWindow', target).catch(() => {
        goesOn = undefined
        return get().load()
      })
    }

    return {
      id: crypto.randomUUID(),
      target,
      tab: 'standard',
      form: defaultDetails(target.name),
      baseline: defaultDetails(target.name),
      password: '',
      isDirty: false,
      ...begun,
      touched: new Set(begun?.touched),
      isLoading: target.mode === 'edit',
      isSaving: false,
      error: '',
      encryptionMode: 0,

      async load() {
        loadServerSettings()
        const { mode, channelId, name } = get().target
        if (mode === 'create') return loadType()
        try {
          if (!channelId) throw new Error(t('channelEdit.notLoaded'))
          await loadDetails(channelId, false)
          await loadDetails(channelId, true)
          set({ isLoading: false })
        } catch (error) {
          set({ error: errorText(error), form: defaultDetails(name) })
        }
      },

      show: (tab) => set({ tab }),

      change(changes) {
        set(({ form }) => ({ form: { ...form, ...changes } }))
        touch(Object.keys(changes))
      },
      changePower(power, value) {
        set(({ form }) => ({ form: { ...form, neededPowers: { ...form.neededPowers, [power]: value } } }))
        touch([POWER_KEY_PREFIX + power])
      },
      changePassword: (password) => set({ password, isDirty: true }),

      async save({ staysOpen } = { staysOpen: false }) {
        const { target, form, baseline, password, isLoading, isSaving } = get()
        if (isLoading || isSaving) return false
        if (!form.name.trim()) {
          set({ error: t('channelEdit.nameRequired') })
          return false
        }
        const place = placeToSend(useClientStore.getState().tree, target, form.orderAfterChannelId)
        const channel = { ...form, orderAfterChannelId: place }
        const changes =
          target.channelId && buildChangedEditPayload(target.channelId, baseline, channel, password)
        if (changes && !editPayloadHasChanges(changes)) return true
        set({ isSaving: true, error: '' })
        try {
          if (changes && !(await mayReplaceDescription(ask, changes, baseline.description))) return false
          const incomplete = changes
            ? await ask('connection.editChannel', changes)
            : await ask(
                'connection.createChannel',
                buildCreatePayload(channel, password, target.parentChannelId),
              )
          noteSaved({ channel, form, password })
          if (incomplete) await goOnWith(incomplete)
          else if (staysOpen) await showSaved()
          return !incomplete && (!changes || !get().isDirty)
        } catch (error) {
          set({ error: errorText(error) })
          return false
        } finally {
          set({ isSaving: false })
        }
      },
    }
  })
  return useEdit
}
