/** The language of the system, such as "de-DE". */
export function systemLocale(): string {
  const { locale } = Intl.DateTimeFormat().resolvedOptions()
  if (locale !== 'und') return locale
  // An empty LC_ALL means that the next variable counts. Intl doesn't know that.
  const { LC_MESSAGES, LANG } = process.env
  const name = (LC_MESSAGES || LANG || '').replace(/[.@].*/, '').replace('_', '-')
  // These two stand for no language, and programs then speak English.
  return ['', 'C', 'POSIX'].includes(name) ? 'en-US' : name
}
