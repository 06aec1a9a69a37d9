/*
 * Draws a group of radio buttons and reports the id that people pick. The caller holds the choice,
 * so a pick shows once chosen has changed.
 */
import { type ReactNode, useId } from 'react'

/** One of several. What belongs to one of them alone stands beside it. */
export function Choices<Id extends string>({
  legend,
  choices,
  chosen,
  onChoose,
}: {
  legend: string
  choices: { id: Id; label: string; detail?: ReactNode }[]
  chosen: Id
  onChoose(id: Id): void
}) {
  // Radio buttons with one name exclude each other, so each group needs its own.
  const name = useId()
  return (
    <fieldset>
      <legend>{legend}</legend>
      {choices.map(({ id, label, detail }) => (
        <div key={id} className="choice">
          <label className="check">
            <input type="radio" name={name} checked={id === chosen} onChange={() => onChoose(id)} />
            {label}
          </label>
          {detail}
        </div>
      ))}
    </fieldset>
  )
}
