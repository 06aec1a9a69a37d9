import type { Question } from '../dialog/questions.ts'
import type { Overlay } from './overlay.ts'

/** Asks the question and answers the number of the pressed button. */
export function draw({ layer, close, element }: Overlay, question: Question): Promise<number> {
  const { title, message, detail, buttons, defaultButton, cancelButton } = question
  const answer = Promise.withResolvers<number>()
  const press = (button: number) => {
    answer.resolve(button)
    close()
  }

  const frame = element('section', {
    class: 'dialog-frame',
    role: 'alertdialog',
    'aria-labelledby': 'title message',
  })
  if (title) frame.append(element('header', { class: 'dialog-title' }, element('h1', { id: 'title' }, title)))
  const body = element('div', { class: 'dialog-body scrolls' }, element('p', { id: 'message' }, message))
  if (detail) body.append(element('p', { class: 'muted' }, detail))
  const row = element('footer', { class: 'dialog-buttons' })
  for (const [number, label] of buttons.entries()) {
    const button = element('button', { class: number === defaultButton ? 'primary' : '' }, label)
    button.addEventListener('click', () => press(number))
    row.append(button)
  }
  frame.append(body, row)
  layer.className = 'dims'
  layer.append(frame)
  layer.addEventListener('cancel', (event) => {
    event.preventDefault()
    press(cancelButton)
  })
  ;(row.children[defaultButton] as HTMLElement).focus()
  return answer.promise
}
