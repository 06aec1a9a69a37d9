import { Fragment, type ReactNode } from 'react'

/** What is known, line by line. */
export function Facts({ facts }: { facts: [label: string, value: ReactNode][] }) {
  return (
    <dl className="connection-facts">
      {facts.map(([label, value]) => (
        <Fragment key={label}>
          <dt>{label}</dt>
          <dd className="selectable">{value}</dd>
        </Fragment>
      ))}
    </dl>
  )
}
