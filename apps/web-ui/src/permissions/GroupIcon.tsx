import { RemoteIcon } from '../server-icons/RemoteIcon.tsx'
import { useClientStore } from '../store/client-store.ts'
import './group-icon.css'

/** Takes the same room with and without an icon, so that the names below each other begin in one line. */
export function GroupIcon({ iconId }: { iconId: number }) {
  const serverUniqueId = useClientStore(({ serverInfo }) => serverInfo?.uniqueId)
  return (
    <span className="group-icon">
      <RemoteIcon iconId={iconId} serverUniqueId={serverUniqueId} />
    </span>
  )
}
