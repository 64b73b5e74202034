/**
 * The browser's window above the page: a modal `<dialog>`. The browser itself stacks it with other sheets
 * and with alerts, keeps the focus out of what lies below, and hands the focus back afterwards.
 */
import { useEffectEvent, useLayoutEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import { Keyboard, StyleSheet, View } from 'react-native'

import { topmostDialog } from '@/platform/device/leaving'
import { ARABIC_PROPS } from '@/ui/theme/direction'
import type { ModalWindowProps } from './ModalWindow'

export function ModalWindow({ visible, slides, label, onRequestClose, children }: ModalWindowProps) {
  // The content waits for its dialog to open: only then can a field take the focus, or a sheet stack on it.
  const [dialog, setDialog] = useState<HTMLDialogElement>()
  const requestClose = useEffectEvent(onRequestClose)
  const startsSliding = useEffectEvent(() => Boolean(slides))

  useLayoutEffect(() => {
    if (!visible) return
    const opened = openDialog(() => requestClose())
    if (startsSliding()) opened.dialog.animate({ translate: ['0 100%', '0 0'] }, SLIDE)
    setDialog(opened.dialog)
    return () => {
      opened.remove()
      setDialog(undefined)
    }
  }, [visible])

  useLayoutEffect(() => {
    if (label) dialog?.setAttribute('aria-label', label)
  }, [dialog, label])

  if (!visible || !dialog) return null
  return createPortal(
    <View {...ARABIC_PROPS} {...KEEPS_ITS_CLICKS} style={StyleSheet.absoluteFill}>
      {children}
    </View>,
    dialog,
  )
}

const SLIDE = { duration: 280, easing: 'cubic-bezier(0.2, 0.9, 0.3, 1)' }

/** React carries a click out of a portal, to a row or a button that happens to own the sheet. */
const KEEPS_ITS_CLICKS: object = { onClick: (event: Event) => event.stopPropagation() }

function openDialog(requestClose: () => void) {
  const dialog = Object.assign(document.createElement('dialog'), { className: 'sheet', tabIndex: -1 })
  const listening = new AbortController()
  const { signal } = listening

  // Escape acts on release, as it does for alerts, so that one press never closes two things.
  const onEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || dialog !== topmostDialog()) return
    event.preventDefault()
    if (event.type === 'keyup') requestClose()
  }
  document.addEventListener('keydown', onEscape, { capture: true, signal })
  document.addEventListener('keyup', onEscape, { capture: true, signal })

  // The "back" of a phone or a browser. Whether the sheet closes is for its owner to say, even when the browser insists.
  const onBack = (event: Event) => {
    if (event.target !== dialog) return
    event.preventDefault()
    requestClose()
  }
  dialog.addEventListener('cancel', onBack, { signal })
  dialog.addEventListener('close', () => dialog.showModal(), { signal })

  // A field that still had the focus would get it back, and with it the keyboard, when the sheet closes.
  Keyboard.dismiss()
  document.body.append(dialog)
  dialog.showModal()

  const remove = () => {
    listening.abort()
    dialog.close()
    dialog.remove()
  }
  return { dialog, remove }
}
