/** The browser's alert: a modal `<dialog>`, styled by the page (`public/index.html`). */
import type { AlertButton, OpenAlert } from './alerts'

/** Gives the way to take it down unanswered, where there is one. */
export function presentAlert(alert: OpenAlert): (() => void) | undefined {
  if (!('document' in globalThis)) return undefined
  const { title, message, buttons, needsAnswer, answer } = alert

  const dialog = element('dialog', { className: 'alert', role: 'alertdialog', ariaLabel: title })
  const takeDown = () => {
    dialog.close()
    dialog.remove()
  }
  const close = (button?: AlertButton) => {
    if (needsAnswer && !button) return
    takeDown()
    answer(button)
  }

  const row = element('div', { className: 'alert-buttons' })
  for (const button of buttons) {
    const { text, style = 'default' } = button
    // A stray Enter must never be the one that deletes.
    const autofocus = style === 'cancel'
    row.append(
      element('button', { textContent: text, className: style, autofocus, onclick: () => close(button) }),
    )
  }

  const card = element('div', { className: 'alert-card' })
  card.append(element('h2', { textContent: title }))
  if (message) card.append(element('p', { textContent: message }))
  card.append(row)
  dialog.append(card)

  // The card fills the dialog, so only a tap on the backdrop has the dialog itself as its target.
  dialog.onclick = (event) => {
    if (event.target === dialog) close()
  }
  dialog.oncancel = () => close()
  // A phone's back gesture closes the dialog itself, answered or not.
  dialog.onclose = () => dialog.isConnected && dialog.showModal()
  // Escape acts on release, as it does for sheets: otherwise its release would close the sheet below too.
  dialog.onkeydown = (event) => {
    if (event.key === 'Escape') event.preventDefault()
  }
  dialog.onkeyup = (event) => {
    event.stopPropagation()
    if (event.key === 'Escape') close()
  }

  document.body.append(dialog)
  dialog.showModal()
  return takeDown
}

function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]>,
): HTMLElementTagNameMap[Tag] {
  return Object.assign(document.createElement(tag), properties)
}
