import type { PokeReceived } from '@brondal/shared/pokes/records.ts'
import { Notice } from '../dialogs/Notice.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import type { DialogProps } from '../store/subject.ts'
import { PokeListBody } from './PokeListBody.tsx'

/** Stands in for the window of received pokes where that does not open. */
export function PokeReceivedDialog({ target: pokes, onClose }: DialogProps<PokeReceived[]>) {
  const t = useT()
  return (
    <Notice title={t('poke.receivedTitle')} onClose={onClose}>
      <PokeListBody pokes={pokes} />
    </Notice>
  )
}
