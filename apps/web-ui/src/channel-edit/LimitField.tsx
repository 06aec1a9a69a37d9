/*
 * Shows a limit that is either a word or a number as radio buttons, with a number input beside the
 * last. The type of value alone tells which is chosen.
 */
import { useState } from 'react'
import { NumberInput } from '../dialogs/NumberInput.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { Choices } from './Choices.tsx'

/** How many people there may be: one of the words, or a number. */
export function LimitField<Word extends 'unlimited' | 'inherited'>({
  legend,
  words,
  value,
  onChange,
}: {
  legend: string
  words: Word[]
  value: Word | number
  onChange(value: Word | number): void
}) {
  const t = useT()
  // With 0 nobody could come in.
  const [lastLimit, setLastLimit] = useState(10)
  const isLimited = typeof value === 'number'
  // While a word is chosen, the disabled input goes on showing the last number.
  const limit = isLimited ? value : lastLimit

  const field = (
    <NumberInput
      aria-label={`${legend}: ${t('channelEdit.limited')}`}
      disabled={!isLimited}
      value={limit}
      keepsEmptied
      onChange={onChange}
    />
  )
  return (
    <Choices
      legend={legend}
      choices={[
        ...words.map((id) => ({ id, label: t(`channelEdit.${id}`) })),
        { id: 'limited' as const, label: t('channelEdit.limited'), detail: field },
      ]}
      chosen={isLimited ? 'limited' : value}
      onChoose={(choice) => {
        // Keeps the number before a word replaces it: 25, then "unlimited", then "limited" gives
        // 25 again.
        setLastLimit(limit)
        onChange(choice === 'limited' ? limit : choice)
      }}
    />
  )
}
