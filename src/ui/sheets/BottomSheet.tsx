import {
  type PropsWithChildren,
  useCallback,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import type { StyleProp, ViewStyle } from 'react-native'

import { SaveBegins } from '@/ui/forms/saveInside'
import { TypedText } from '@/ui/forms/typedText'
import { useKeyboardLift } from '@/ui/keyboard/keyboardRoom'
import { usePageFocus } from '@/ui/page/pageNavigation'
import { SheetSurface } from './SheetSurface'
import { SheetWindow } from './SheetWindow'
import { closeOnFocusChange, sheetOnScreen, sheetTransition, type WhenAway } from './sheetPresence'
import { type CloseTerms, useCloseQuestion } from './useCloseQuestion'

export type BottomSheetProps = PropsWithChildren<
  CloseTerms & {
    visible: boolean
    /** It has left the screen: the moment to open a page, another sheet or the print dialog. */
    onClosed?: () => void
    /** What a screen reader calls it: its title. */
    label?: string
    /** The card's background, border and paddings. */
    style?: StyleProp<ViewStyle>
    /** The card's height until it has been measured. */
    distance?: number
    /** When another page comes to the front: ask to be closed, or only hide until this page returns. */
    whenAway?: WhenAway
  }
>

/** A card that rises over the dimmed page, stands on the keyboard, and leaves when it is pulled down. */
export function BottomSheet(props: BottomSheetProps) {
  const { visible, onClosed, label, style, distance = 620, whenAway = 'close', children } = props
  const pageFocused = usePageFocus()
  const open = sheetOnScreen(visible, pageFocused)
  const { mounted, opening, onGone } = usePresence(open, pageFocused)
  const lift = useKeyboardLift()

  const { fields, begins, close } = useCloseQuestion(open, props)
  const latest = useRef({ close, openContent: children })
  useLayoutEffect(() => {
    latest.current = { close, openContent: open ? children : latest.current.openContent }
  })
  const requestClose = useCallback(() => latest.current.close(), [])

  const wasFocused = useRef(pageFocused)
  const leaveWithPage = useEffectEvent(() => props.onClose())
  useEffect(() => {
    if (closeOnFocusChange(wasFocused.current, pageFocused, visible, whenAway)) leaveWithPage()
    wasFocused.current = pageFocused
  }, [pageFocused, visible, whenAway])

  return (
    <SheetWindow
      visible={mounted}
      leaving={!open}
      label={label}
      onRequestClose={requestClose}
      onClosed={onClosed}
    >
      <SheetSurface
        key={opening}
        opening={opening}
        open={open}
        lift={lift}
        fallback={distance}
        style={style}
        onClose={requestClose}
        requestClose={requestClose}
        onGone={onGone}
      >
        {/* Owners clear what a sheet showed as they close it. The leaving card keeps its face. */}
        <TypedText value={fields}>
          <SaveBegins value={begins}>{open ? children : latest.current.openContent}</SaveBegins>
        </TypedText>
      </SheetSurface>
    </SheetWindow>
  )
}

/** The window stays until the card of the latest opening has left. */
function usePresence(open: boolean, pageFocused: boolean) {
  const [wasOpen, setWasOpen] = useState(open)
  const [mounted, setMounted] = useState(open)
  const [opening, setOpening] = useState(0)

  const transition = sheetTransition(wasOpen, open, pageFocused, mounted)
  if (open !== wasOpen) setWasOpen(open)
  if (transition) setMounted(transition === 'enter')
  if (transition === 'enter') setOpening(opening + 1)

  const onGone = (goneOpening: number) => {
    if (goneOpening === opening) setMounted(false)
  }
  return { mounted, opening, onGone }
}
