import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { NumberInput } from '../dialogs/NumberInput.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import type { Range, ServerListFilters } from './servers.ts'

/** Changes nothing in the list before people say so. */
export function ServerFilters({
  filters,
  onChange,
}: {
  filters: ServerListFilters
  onChange(changes: Partial<ServerListFilters>): void
}) {
  const t = useT()
  return (
    <div>
      <h2>{t('serverList.filters')}</h2>
      <fieldset>
        <legend>{t('serverList.serverName')}</legend>
        <select
          aria-label={t('serverList.serverName')}
          value={filters.nameMatch}
          onChange={({ target }) => onChange({ nameMatch: target.value as ServerListFilters['nameMatch'] })}
        >
          <option value="contains">{t('serverList.matchContains')}</option>
          <option value="starts">{t('serverList.matchStarts')}</option>
          <option value="equals">{t('serverList.matchEquals')}</option>
        </select>
        <input
          type="search"
          placeholder={t('common.search')}
          aria-label={t('serverList.serverName')}
          value={filters.nameQuery}
          onChange={({ target }) => onChange({ nameQuery: target.value })}
        />
      </fieldset>
      <fieldset>
        <legend>{t('serverList.defaultFilters')}</legend>
        {(['hideEmpty', 'hideFull'] as const).map((name) => (
          <label key={name} className="check">
            <input
              type="checkbox"
              checked={filters[name]}
              onChange={({ target }) => onChange({ [name]: target.checked })}
            />
            {t(`serverList.${name}`)}
          </label>
        ))}
        <RangeFilter
          range={filters.users}
          unit="serverList.usersRangeSuffix"
          onChange={(users) => onChange({ users })}
        />
      </fieldset>
      <fieldset>
        <legend>{t('serverList.maxSlots')}</legend>
        <RangeFilter
          range={filters.slots}
          unit="serverList.slotsRangeSuffix"
          onChange={(slots) => onChange({ slots })}
        />
      </fieldset>
      <fieldset>
        <legend>{t('serverList.advanced')}</legend>
        <ChoiceFilter
          label="serverList.columnPassword"
          names={['serverList.passwordAny', 'serverList.passwordOnly', 'serverList.passwordNone']}
          value={filters.hasPassword}
          onChange={(hasPassword) => onChange({ hasPassword })}
        />
        <ChoiceFilter
          label="serverList.columnCreateChannels"
          names={[
            'serverList.createChannelsAny',
            'serverList.createChannelsYes',
            'serverList.createChannelsNo',
          ]}
          value={filters.canCreateChannels}
          onChange={(canCreateChannels) => onChange({ canCreateChannels })}
        />
      </fieldset>
    </div>
  )
}

/** "Servers with 1 to 100 users" */
function RangeFilter({
  range,
  unit,
  onChange,
}: {
  range: Range
  unit: TextKey
  onChange(range: Range): void
}) {
  const t = useT()
  const field = (end: 'min' | 'max', label: TextKey) => (
    <NumberInput
      aria-label={`${t(label)} … ${t(unit)}`}
      value={range[end]}
      disabled={!range.isOn}
      onChange={(value) => onChange({ ...range, [end]: value })}
    />
  )
  return (
    <div className="range">
      <label className="check">
        <input
          type="checkbox"
          checked={range.isOn}
          onChange={({ target }) => onChange({ ...range, isOn: target.checked })}
        />
        {t('serverList.usersRange')}
      </label>
      {field('min', 'serverList.usersRange')}
      {t('serverList.usersRangeTo')}
      {field('max', 'serverList.usersRangeTo')}
      {t(unit)}
    </div>
  )
}

function ChoiceFilter({
  label,
  names: [any, only, none],
  value,
  onChange,
}: {
  label: TextKey
  names: [any: TextKey, only: TextKey, none: TextKey]
  value: boolean | null
  onChange(value: boolean | null): void
}) {
  const t = useT()
  return (
    <label className="field">
      {t(label)}
      <select
        value={String(value)}
        onChange={({ target }) => onChange(JSON.parse(target.value) as boolean | null)}
      >
        <option value="null">{t(any)}</option>
        <option value="true">{t(only)}</option>
        <option value="false">{t(none)}</option>
      </select>
    </label>
  )
}
