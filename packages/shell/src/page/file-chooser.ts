import type { FolderAnswer, ShownFolder } from '../dialog/questions.ts'
import type { Overlay } from './overlay.ts'

/** Shows one folder. Answers where to go from there or what was chosen in it, or null when it was cancelled. */
export function draw(
  { layer, signal, close, element }: Overlay,
  shown: ShownFolder,
): Promise<FolderAnswer | null> {
  const { purpose, several, folder, filters, texts } = shown
  const answer = Promise.withResolvers<FolderAnswer | null>()

  const button = (label: string, attributes: Record<string, string>, press: () => void) => {
    const made = element('button', { type: 'button', ...attributes }, label)
    made.addEventListener('click', press)
    return made
  }
  const path = element('input', { 'aria-label': texts.folder, value: folder }) as HTMLInputElement
  const list = element('select', { size: '2', 'aria-label': texts.files }) as HTMLSelectElement
  list.multiple = several
  const fileName = element('input', { value: shown.fileName }) as HTMLInputElement
  const filter = element('select', { 'aria-label': texts.fileType }) as HTMLSelectElement
  filter.append(...filters.map(({ name }) => element('option', {}, name)))
  filter.selectedIndex = shown.filter
  const accept = element('button', { class: 'primary' }, shown.buttonLabel)

  const form = element(
    'form',
    { role: 'dialog', class: 'dialog-frame', 'aria-labelledby': 'title' },
    element('header', { class: 'dialog-title' }, element('h1', { id: 'title' }, shown.title)),
    element(
      'div',
      { class: 'dialog-body' },
      element(
        'div',
        { class: 'line' },
        button('↑', { 'aria-label': texts.parentFolder, title: texts.parentFolder }, () => go('..')),
        button('⌂', { 'aria-label': texts.home, title: texts.home }, () => go('~')),
        path,
      ),
      list,
      element(
        'div',
        { class: 'line' },
        ...(purpose === 'saveFile' ? [element('label', {}, texts.fileName, fileName)] : []),
        ...(purpose === 'openFolder' ? [] : [filter]),
      ),
    ),
    element(
      'footer',
      { class: 'dialog-buttons' },
      element('span', { class: 'error problem', role: 'alert' }, shown.problem),
      button(texts.cancel, {}, cancel),
      accept,
    ),
  )

  listFiles()
  filter.addEventListener('change', listFiles)
  list.addEventListener('change', () => {
    const [chosen] = list.selectedOptions
    if (chosen?.className === 'file') fileName.value = chosen.value
  })
  list.addEventListener('dblclick', enter)
  list.addEventListener('keydown', (event) => {
    if (event.key === 'Backspace') go('..')
    if (event.key !== 'Enter') return
    event.preventDefault()
    enter()
  })
  form.addEventListener('submit', (event) => {
    event.preventDefault()
    if (path.value !== folder) go(path.value)
    else choose()
  })
  layer.addEventListener('cancel', (event) => {
    event.preventDefault()
    cancel()
  })
  layer.className = 'dims'
  layer.append(form)
  if (purpose === 'saveFile') {
    fileName.focus()
    // People change the name, rarely its ending.
    fileName.setSelectionRange(0, fileName.value.replace(/\.[^.]*$/, '').length)
  } else list.focus()
  return answer.promise

  function listFiles() {
    const extensions = filters[filter.selectedIndex]?.extensions ?? ['*']
    const fits = (name: string) =>
      extensions.some(
        (extension) => extension === '*' || name.toLowerCase().endsWith(`.${extension.toLowerCase()}`),
      )
    const entries = shown.entries.filter(
      ({ name, isFolder }) => isFolder || (purpose !== 'openFolder' && fits(name)),
    )
    list.replaceChildren(
      ...entries.map(({ name, isFolder }) => {
        const mark: Record<string, string> =
          purpose === 'openFiles' && name === shown.fileName ? { selected: '' } : {}
        return element('option', { class: isFolder ? 'folder' : 'file', ...mark }, name)
      }),
    )
  }

  function settle(step: { go: string } | { names: string[] }) {
    answer.resolve({ fileName: fileName.value, filter: filter.selectedIndex, ...step })
  }

  function go(target: string) {
    // The next folder takes the place of this one, without a moment of nothing in between.
    window.addEventListener('shell-overlay-opens', close, { signal })
    settle({ go: target })
  }

  function cancel() {
    answer.resolve(null)
    close()
  }

  /** Into the marked folder, or out of here with the marked file. */
  function enter() {
    const [marked] = list.selectedOptions
    if (marked?.className === 'folder') go(marked.value)
    else if (marked) choose()
  }

  function choose() {
    const marked = [...list.selectedOptions]
    if (purpose === 'saveFile') {
      if (!fileName.value) return fileName.focus()
      settle({ names: [fileName.value] })
    } else if (purpose === 'openFolder')
      settle({ names: marked.length > 0 ? marked.map(({ value }) => value) : ['.'] })
    else {
      const files = marked.filter(({ className }) => className === 'file')
      if (files.length === 0) return enter()
      settle({ names: files.map(({ value }) => value) })
    }
    close()
  }
}
