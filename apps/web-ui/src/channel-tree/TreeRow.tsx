import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { memo, type ReactNode } from 'react'
import { getCountryFlagUrl } from '../flags/country-flags.ts'
import { formatCountry } from '../flags/country-name.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { tellWholeText } from '../page/whole-text.ts'
import { RemoteIcon } from '../server-icons/RemoteIcon.tsx'
import { isClientTreeNode, type TreeRowData } from '../store/walk-tree.ts'
import type { DropPosition } from './drag-drop.ts'
import { getTreeSpriteIcon, trailingIconsFromMeta } from './icons.ts'

type TreeRowProps = TreeRowData & {
  /** The place among all rows, which also tells a click in the page what it hit. */
  index: number
  label: string
  isCollapsed: boolean
  isSelected: boolean
  /** One of several people who are selected. */
  isMultiSelected: boolean
  /** Where the keyboard is. */
  isActive: boolean
  /** Its context menu is open. */
  hasMenu: boolean
  isDraggable: boolean
  isDragged: boolean
  dropPosition?: DropPosition
  isLocallyMuted: boolean
  isWhispering: boolean
  /** Stands in place of the label. */
  renameField?: ReactNode
}

export const rowElementId = (nodeId: string) => `tree-${nodeId}`

/** One line of the tree. It is drawn again only when something about it changes. */
export const TreeRow = memo(function TreeRow(row: TreeRowProps) {
  const { node, index, depth, label, isCollapsed, isLocallyMuted, isWhispering, renameField } = row
  const t = useT()
  const flags = node.flags ?? []
  const id = rowElementId(node.id)
  const isSpacer = node.type === 'spacer' || flags.includes('spacer')
  const hasChildren = Boolean(node.children?.length)
  const icon = getTreeSpriteIcon(node, { whisperActive: isWhispering, locallyMuted: isLocallyMuted })
  const stateText = STATE_TEXTS[icon]

  const classes = [
    'row tree-row',
    ...flags,
    node.type === 'spacer' && 'spacer',
    row.isMultiSelected && 'multi-selected',
    row.isActive && 'active',
    row.hasMenu && 'has-menu',
    row.isDragged && 'dragged',
    row.dropPosition && `drop-${row.dropPosition}`,
  ]

  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the tree has the focus, and names the row that is active.
    <div
      id={id}
      role="treeitem"
      aria-level={depth + 1}
      aria-posinset={row.place}
      aria-setsize={row.siblings}
      aria-selected={row.isSelected}
      aria-expanded={hasChildren ? !isCollapsed : undefined}
      // Not the label of a spacer, which repeats its text without end.
      aria-label={isSpacer ? node.name : undefined}
      aria-labelledby={isSpacer ? undefined : `${id}-name ${id}-status`}
      data-row={index}
      className={classes.filter(Boolean).join(' ')}
      // However deep a channel is, half of the row is left for its name.
      style={{
        top: `calc(${index} * var(--row-height))`,
        paddingInlineStart: `min(${4 + 14 * depth}px, 50%)`,
      }}
      draggable={row.isDraggable}
    >
      {hasChildren ? (
        <button
          type="button"
          tabIndex={-1}
          className="expander"
          aria-label={t(isCollapsed ? 'channelTree.expandAria' : 'channelTree.collapseAria', {
            name: node.name,
          })}
        />
      ) : (
        <span className="expander" />
      )}
      <span className="name" id={`${id}-name`}>
        {!isSpacer && <SpriteIcon id={icon} title={stateText && t(stateText)} />}
        {renameField || (
          <span className="label" onPointerEnter={isSpacer ? undefined : tellWholeText}>
            <bdi>{label}</bdi>
          </span>
        )}
      </span>
      <span className="status" id={`${id}-status`}>
        <StatusIcons node={node} />
      </span>
    </div>
  )
})

/** What lasts is said in words as well. A name that changed with every word somebody says would disturb listeners. */
const STATE_TEXTS: Record<string, TextKey | undefined> = {
  'client-input_muted_local': 'channelTree.locallyMutedTitle',
  'client-away': 'away.away',
  'client-output_muted': 'tray.tooltip.speakerMuted',
  'client-input_muted': 'tray.tooltip.micMuted',
}

function StatusIcons({ node }: { node: TreeNode }) {
  const t = useT()
  const { flags = [], meta } = node
  const has = (flag: string) => flags.includes(flag)
  // Who may talk may still be muted.
  const lit = (microphone: string) => (has('input-muted') ? 'client-activate_microphone' : microphone)
  const request = [t('channelTree.talkRequest'), meta?.talkRequestMessage].filter(Boolean).join(': ')
  const country = isClientTreeNode(node) ? meta?.country?.trim() : undefined
  const flag = getCountryFlagUrl(country)
  return (
    <>
      {has('password') && (
        <SpriteIcon id="client-channel_private" size={14} title={t('channelPassword.title')} />
      )}
      {has('moderated') && (
        <SpriteIcon id="client-moderated" size={14} title={t('channelTree.moderatedTitle')} />
      )}
      {has('self') && has('can-talk') && (
        // Listeners take it for granted.
        <span title={t('channelTree.canTalk')} aria-hidden="true">
          <SpriteIcon id={lit('client-default')} size={14} />
        </span>
      )}
      {has('is-talker') && !has('self') && (
        <SpriteIcon id={lit('client-is_talker')} size={14} title={t('channelTree.isTalker')} />
      )}
      {has('talk-request') && <SpriteIcon id="client-talk_power_request" size={14} title={request} />}
      {has('camera-live') && (
        <SpriteIcon id="client-video_muted" size={14} title={t('infoPanel.cameraLive')} />
      )}
      {has('screen-live') && (
        <SpriteIcon id="client-share_screen" size={14} title={t('infoPanel.screenLive')} />
      )}
      {trailingIconsFromMeta(meta).map((icon, place) => (
        <RemoteIcon key={place} {...icon} size={14} />
      ))}
      {flag && <img src={flag} width={14} height={14} alt="" title={formatCountry(country!)} />}
    </>
  )
}
