import { type ReactNode, useId } from 'react'
import { TabList } from './TabList.tsx'

/** Several views in one place, with their tabs above it. */
export function TabbedPanel<Id extends string>({
  children,
  ...tabs
}: {
  label?: string
  tabs: readonly { id: Id; title: string }[]
  shown: Id
  onShow(id: NoInfer<Id>): void
  children: ReactNode
}) {
  const panelId = useId()
  return (
    <>
      <TabList panelId={panelId} {...tabs} />
      <div id={panelId} role="tabpanel">
        {children}
      </div>
    </>
  )
}
