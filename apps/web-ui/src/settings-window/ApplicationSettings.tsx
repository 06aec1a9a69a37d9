/*
 * Draws the application page of the settings from independent groups for autostart, appearance,
 * permissions and updates. Its values come from two places: the view preferences, which are read
 * and patched as one object, and single settings, each bound to a control by its key. What depends
 * on a request the bridge may not serve is asked about with isServed and left out if it is not
 * there.
 */
import { isServed } from '../bridge/brondal.ts'
import {
  ChoiceRow,
  ColorRow,
  PersistentCheckbox,
  SettingsGroup,
  SwitchRow,
  usePersistent,
} from '../controls/controls.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useViewPreferences } from '../settings/view-preferences.ts'
import { useActiveUiTheme } from '../theme/active-theme.ts'
import { UpdateSettingsGroup } from '../updates/UpdateSettingsGroup.tsx'
import { AutostartSettingsGroup } from './AutostartSettingsGroup.tsx'

/** How the client looks, and what belongs to no other page. */
export function ApplicationSettings() {
  // The update group needs a bridge that serves the update channel, and elsewhere it is not drawn
  // at all. The other groups are there in any case.
  return (
    <>
      <AutostartSettingsGroup />
      <AppearanceGroup />
      <PermissionsGroup />
      {isServed('updater.getChannel') && <UpdateSettingsGroup />}
    </>
  )
}

/**
 * Each name serves three times: talkGlowColor gives the setting
 * brondal.settings.appearance.talkGlowColor, the label settings.application.talkGlowColor and the
 * hint settings.application.talkGlowColorHint. Renaming one therefore also changes the key under
 * which the colour is kept. The const assertion keeps the names as literal types, so that the keys
 * built from them stay exact.
 */
const LAMPS = [
  { name: 'talkGlowColor', icon: 'client-player_on' },
  { name: 'whisperTalkGlowColor', icon: 'client-player_whisper' },
  { name: 'channelCommanderTalkGlowColor', icon: 'client-player_commander_on' },
] as const

function AppearanceGroup() {
  const t = useT()
  // The switches below hand patchView just the field they change, such as { showHostBanner: false
  // }, and not the whole view.
  const [view, patchView] = useViewPreferences()
  // A theme may bring its own colour scheme. The choice between dark and light stays on the page
  // then, but its hint says that the theme decides and names it. The empty default gives the hint
  // a string if there is no name.
  const { colorScheme, name = '' } = useActiveUiTheme()
  // The master volume switch depends on a bridge that can set that volume. The font sizes are
  // strings, because they are the option values of the choice row and not numbers to reckon with.
  return (
    <SettingsGroup
      title={t('settings.application.appearance')}
      description={t('settings.application.appearanceDescription')}
    >
      <ChoiceRow
        {...usePersistent('brondal.settings.appearance.theme')}
        label={t('settings.application.colorScheme')}
        hint={colorScheme ? t('theme.decidesScheme', { name }) : t('settings.application.colorSchemeHint')}
        options={[
          ['dark', t('settings.application.themeDark')],
          ['light', t('settings.application.themeLight')],
        ]}
      />
      <SwitchRow
        label={t('settings.application.showHostBanner')}
        hint={t('settings.application.showHostBannerHint')}
        value={view.showHostBanner}
        onChange={(showHostBanner) => patchView({ showHostBanner })}
      />
      {isServed('voice.setMasterVolume') && (
        <SwitchRow
          label={t('settings.application.masterVolumeToolbar')}
          hint={t('settings.application.masterVolumeToolbarHint')}
          value={view.showMasterVolume}
          onChange={(showMasterVolume) => patchView({ showMasterVolume })}
        />
      )}
      <PersistentCheckbox
        setting="brondal.settings.hostnameBackdrop"
        label={t('settings.application.disableHostBannerBackgrounds')}
        hint={t('settings.application.disableHostBannerBackgroundsHint')}
      />
      {LAMPS.map((lamp) => (
        <LampColor key={lamp.name} {...lamp} />
      ))}
      <ChoiceRow
        {...usePersistent('brondal.settings.application.fontSize')}
        label={t('settings.application.fontSize')}
        hint={t('settings.application.fontSizeHint')}
        options={[
          ['12', t('settings.application.fontSizeSmall')],
          ['14', t('settings.application.fontSizeNormal')],
          ['16', t('settings.application.fontSizeLarge')],
        ]}
      />
    </SettingsGroup>
  )
}

/**
 * A component for each lamp gives every colour a usePersistent call of its own, so the hook is not
 * called inside the loop over the lamps.
 */
function LampColor({ name, icon }: (typeof LAMPS)[number]) {
  const t = useT()
  return (
    <ColorRow
      {...usePersistent(`brondal.settings.appearance.${name}`)}
      label={t(`settings.application.${name}`)}
      hint={t(`settings.application.${name}Hint`)}
    >
      <SpriteIcon id={icon} />
    </ColorRow>
  )
}

/**
 * The checkbox gets the key of its setting and nothing else to work with, so this group holds
 * neither a value nor a change handler.
 */
function PermissionsGroup() {
  const t = useT()
  return (
    <SettingsGroup title={t('settings.application.permissions')}>
      <PersistentCheckbox
        setting="brondal.settings.showAllPermissions"
        label={t('settings.application.showAllPermissions')}
        hint={t('settings.application.showAllPermissionsHint')}
      />
    </SettingsGroup>
  )
}
