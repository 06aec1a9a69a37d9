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

  const box = element('section', {
    class: 'box scrolls',
    role: 'alertdialog',
    'aria-labelledby': 'title message',
  })
  if (title) box.append(element('h1', { id: 'title' }, title))
  box.append(element('p', { id: 'message' }, message))
  if (detail) box.append(element('p', { class: 'detail' }, detail))
  const row = element('div', { class: 'buttons' })
  for (const [number, label] of buttons.entries()) {
    const button = element('button', { class: number === defaultButton ? 'default' : '' }, label)
    button.addEventListener('click', () => press(number))
    row.append(button)
  }
  box.append(row)
  layer.append(box)
  layer.addEventListener('cancel', (event) => {
    event.preventDefault()
    press(cancelButton)
  })
  ;(row.children[defaultButton] as HTMLElement).focus()
  return answer.promise
}
