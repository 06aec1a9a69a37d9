import { isServed } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useClientStore } from '../store/client-store.ts'
import './channel-tree.css'
import { ChannelTree } from './ChannelTree.tsx'
import { useChannelTreePopout } from './popout.ts'

/** The channel tree of the active server tab. The one in the main window can be popped out. */
export function ChannelTreePanel({ variant = 'embedded' }: { variant?: 'embedded' | 'window' }) {
  const connectionId = useClientStore((state) => state.activeConnectionId)
  const isConnected = useClientStore((state) => state.connectionState === 'connected')
  return (
    <div className="channel-tree">
      {/* What people were about to do in the tree ends with the connection. */}
      <ChannelTree key={`${connectionId} ${isConnected}`} isConnected={isConnected}>
        {variant === 'embedded' && isServed('app.openChannelTreeWindow') && <PopOutButton />}
      </ChannelTree>
    </div>
  )
}

function PopOutButton() {
  const title = useT()('channelTree.popOutTitle')
  const { openPopout } = useChannelTreePopout()
  return (
    <button type="button" className="quiet pop-out" title={title} aria-label={title} onClick={openPopout}>
      <SpriteIcon id="client-channel_popout" />
    </button>
  )
}
