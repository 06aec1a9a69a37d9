/*
 * Shows a dialog with three tabs: the product and its versions, the software of others, and the
 * terms. The dialog reads the product's details once when it opens and hands them to whichever tab
 * is shown, though just the first makes use of them. The list of licenses is read by its own tab.
 * Nothing waits for these answers: the tabs are drawn at once with fallback texts or an empty
 * list, and again when the answers come.
 */
import type { AboutInfo } from '@brondal/shared/about/records.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { useEffect, useState } from 'react'
import logo from '../../../../resources/brand/logo.svg'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useAttempt } from '../controls/use-attempt.ts'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useI18n, useT } from '../i18n/I18nProvider.tsx'
import type { DialogProps } from '../store/subject.ts'
import { TabbedPanel } from '../tabs/TabbedPanel.tsx'
import './about.css'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { ExternalLink } from '../page/ExternalLink.tsx'
import { formatBuildStamp } from './build-stamp.ts'
import { CHROMIUM, type License, readLicenses } from './licenses.ts'
import madeInGermany from './made-in-germany.svg'
import { MAKER } from './maker.ts'

/**
 * The keys also make the names of the texts, such as `about.tab.license`, and their order is that
 * of the tabs. A new tab needs such a text.
 */
const TABS = { about: About, copyright: Credits, license: Terms }
type Tab = keyof typeof TABS

/** What runs here, who has made it, and on what terms. */
export function AboutDialog({ onClose }: DialogProps<true>) {
  const t = useT()
  const [shown, show] = useState<Tab>('about')
  const [info, setInfo] = useState<AboutInfo>()
  useEffect(() => {
    // Needs no catch, because readAboutInfo deals with failed calls itself.
    readAboutInfo().then(setInfo)
  }, [])

  // Only the shown tab is mounted, so Credits reads the licenses anew whenever people come back to
  // it.
  const Shown = TABS[shown]
  return (
    <ModalDialog title={t('about.title')} icon="client-about" width={560} onClose={onClose}>
      <div className="about">
        <TabbedPanel
          tabs={(Object.keys(TABS) as Tab[]).map((id) => ({ id, title: t(`about.tab.${id}`) }))}
          shown={shown}
          onShow={show}
        >
          <Shown info={info} />
        </TabbedPanel>
        <small className="muted">
          {t('about.footerCopyright')} {PRODUCT.maker}
        </small>
      </div>
    </ModalDialog>
  )
}

/**
 * Falls back in two steps: without the full details it asks for the version alone, and if that
 * fails too, the version stays empty and About calls it unknown.
 */
async function readAboutInfo(): Promise<AboutInfo> {
  try {
    return await brondalInvoke('app.getAboutInfo')
  } catch {
    const version = await brondalInvoke('app.getVersion').catch(() => '')
    return { version, buildTimestamp: 0, shellVersion: '?' }
  }
}

function About({ info }: { info?: AboutInfo }) {
  const { t, intlLocale } = useI18n()
  // `||` and not `??`, so that a blank version counts as unknown as well. Until the details
  // arrive, the version is shown as unknown too.
  const version = info?.version.trim() || t('about.unknownVersion')
  const build = formatBuildStamp(info?.buildTimestamp, intlLocale)
  return (
    <div className="about-product">
      <div>
        <h2>{t('about.appName')}</h2>
        <ul className="selectable">
          <li>{build ? t('about.versionWithBuild', { version, build }) : t('about.version', { version })}</li>
          <li>{t('about.shellVersion', { version: info?.shellVersion || '?' })}</li>
          {info?.engineVersion && <li>{t('about.engineVersion', { version: info.engineVersion })}</li>}
          {info?.channel && (
            <li>
              {t('about.updateChannel', {
                channel: t(
                  info.channel === 'release' ? 'about.updateChannelRelease' : 'about.updateChannelBeta',
                ),
              })}
            </li>
          )}
        </ul>
        <p className="about-origin">
          <img src={madeInGermany} alt={t('about.madeInGermany')} height={20} />
          {t('about.originSystems')}
        </p>
        <p>
          {t('about.supportCommunity')} <ExternalLink address={MAKER.forum}>{t('about.forum')}</ExternalLink>
        </p>
        {info?.installAvailable && <InstallButton />}
      </div>
      <img src={logo} alt={t('about.brandAlt')} width={96} height={96} />
    </div>
  )
}

/** A portable build can put itself on the computer for good. */
function InstallButton() {
  const t = useT()
  // The call runs through `attempt`, and whatever `error` then holds is shown under the button.
  const [error, attempt] = useAttempt()
  return (
    <div>
      <button type="button" onClick={() => attempt(() => brondalInvoke('app.installFromPortable'))}>
        {t('about.install')}
      </button>
      <ErrorMessage>{error}</ErrorMessage>
    </div>
  )
}

/** All that others have made, each with its license. */
function Credits() {
  const t = useT()
  // Empty until the texts are read, so at first the tab shows just Chromium, which has its own
  // line.
  const [licenses, setLicenses] = useState<License[]>([])
  useEffect(() => {
    readLicenses().then(setLicenses)
  }, [])

  return (
    <>
      <h2>{t('about.softwareTitle')}</h2>
      <p>
        {CHROMIUM.copyright} · <ExternalLink address={CHROMIUM.website}>{t('about.website')}</ExternalLink> ·{' '}
        {CHROMIUM.license}
      </p>
      {licenses.map(({ name, version, license, text }) => (
        <details key={name + version}>
          <summary>{[`${name} ${version}`.trim(), license].filter(Boolean).join(' · ')}</summary>
          <pre className="license selectable">{text}</pre>
        </details>
      ))}
    </>
  )
}

function Terms() {
  const t = useT()
  // Each of the five names picks both an address of MAKER and a text under `about.toc`, so a new
  // one needs both.
  return (
    <>
      <h2>{t('about.licenseTitle')}</h2>
      <p>{t('about.licenseLead')}</p>
      <h3>{t('about.tocTitle')}</h3>
      <ul>
        {(['terms', 'privacy', 'imprint', 'forum', 'support'] as const).map((page) => (
          <li key={page}>
            <ExternalLink address={MAKER[page]}>{t(`about.toc.${page}`)}</ExternalLink>
          </li>
        ))}
      </ul>
    </>
  )
}
