// What people can do on the crash page. The program behind it reads the files, sends them and opens what lies elsewhere.
const { crash } = window

const BUILT_IN = {
  filesPreview: 'Upload: {files}',
  emailRequired: 'Bitte eine gültige E-Mail eingeben.',
  noDump: 'Kein Crash-Dump verfügbar.',
  noFiles: 'Keine Dump-/Log-Dateien zum Hochladen gefunden.',
  uploading: 'Lade Dump und Logs hoch …',
  uploadSuccess: 'Report gesendet. Dump und Logs wurden hochgeladen.',
  uploadFailed: 'Upload fehlgeschlagen: {error}',
  uploadCsrfFailed: 'Verbindung zur Bug-Report-Seite fehlgeschlagen. Seite wird geöffnet.',
}

const byId = (id) => document.getElementById(id)
const email = byId('report-email')
const note = byId('report-note')
const submit = byId('report-submit')
const progress = byId('report-progress')
const status = byId('report-status')

let strings = {}
let dumpPath

byId('report-panel').addEventListener('submit', (event) => {
  event.preventDefault()
  sendReport()
})
byId('open-files-btn').addEventListener('click', () => crash.showFiles())
byId('crash-dump-directory').addEventListener('click', () => crash.showDump())
byId('support-link').addEventListener('click', () => crash.writeToSupport())
byId('bug-report-link').addEventListener('click', () => crash.openForm())
crash.onProgress((share) => {
  progress.value = share
})
show(await crash.getConfig())

function show(config) {
  strings = config.strings
  applyStrings(config.direction)
  dumpPath = config.dumpPath
  byId('crash-dump-directory').textContent = dumpPath ?? '…'
  byId('crash-dump-error').textContent = config.errorMessage ?? ''
  const hasFailed = config.errorMessage !== undefined
  for (const part of document.querySelectorAll('.error-show')) part.hidden = !hasFailed
  for (const part of document.querySelectorAll('.error-hide')) part.hidden = hasFailed
  byId('files-preview').hidden = config.files.length === 0
  byId('files-preview').textContent = tr('filesPreview', { files: config.files.join(', ') })
}

function applyStrings(direction) {
  document.documentElement.lang = strings.lang || 'de'
  document.documentElement.dir = direction
  document.title = strings.title || document.title
  for (const part of document.querySelectorAll('[data-text]')) {
    part.textContent = strings[part.dataset.text] || part.textContent
  }
  for (const field of document.querySelectorAll('[data-placeholder]')) {
    field.placeholder = strings[field.dataset.placeholder] || field.placeholder
  }
}

async function sendReport() {
  const address = email.value.trim()
  if (!address.includes('@')) {
    say('error', tr('emailRequired'))
    email.focus()
    return
  }
  if (!dumpPath) return say('error', tr('noDump'))
  submit.disabled = true
  progress.removeAttribute('value')
  progress.hidden = false
  say('pending', tr('uploading'))
  try {
    tellOutcome(await crash.send(address, note.value))
  } finally {
    submit.disabled = false
    progress.hidden = true
  }
}

function tellOutcome({ ok, error, message, files = [] }) {
  if (ok) {
    const names = files.length > 0 ? ` (${files.join(', ')})` : ''
    return say('success', (message || tr('uploadSuccess')) + names)
  }
  if (error === 'email_required') return say('error', tr('emailRequired'))
  if (error === 'no_files') return say('error', tr('noFiles'))
  const isUnknownPage = error === 'csrf_failed'
  say('error', isUnknownPage ? tr('uploadCsrfFailed') : tr('uploadFailed', { error: message || error }))
  // There, people can fill in the form by hand.
  crash.openForm()
}

function say(kind, text) {
  status.className = `report-status is-${kind}`
  status.textContent = text
  // In a small window, it lies below what is seen.
  status.scrollIntoView({ block: 'nearest' })
}

/** What is filled in stays as it is, whatever signs it holds. */
function tr(key, values = {}) {
  const text = strings[key] || BUILT_IN[key] || key
  return text.replace(/\{(\w+)\}/g, (whole, name) => values[name] ?? whole)
}
