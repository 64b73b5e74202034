import { type PropsWithChildren, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { Platform } from 'react-native'

import { FlowScope } from '@/ui/flow/FlowScope'
import { FieldLabel } from '@/ui/forms/fieldLabel'
import { ScrollContext } from '@/ui/keyboard/ScrollContext'
import { FootScope } from '@/ui/page/foot'
import { NoticeHost } from './AboveSheets'
import { ModalWindow, type ModalWindowProps } from './ModalWindow'
import { overlayOpened } from './overlays'
import { SheetContext } from './SheetContext'
import { useTurn, windowLeaves } from './windowTurns'

type SheetWindowProps = Omit<ModalWindowProps, 'onDismiss'> & {
  /** `visible` has turned false and the window is gone: another page or dialog may follow. */
  onClosed?: () => void
  /** It still stands, but what it holds is on its way out. */
  leaving?: boolean
}

/**
 * The window of every sheet. It counts as an overlay, and its fields are walked on their own. It may be wanted
 * while another one leaves, as by a menu's choice: then it waits its turn.
 */
export function SheetWindow({ visible, leaving, onClosed, children, ...rest }: SheetWindowProps) {
  const stands = useTurn(visible)
  const reportGone = useExits(stands, Boolean(leaving))
  const wasVisible = useRef(visible)
  const reportClosed = useEffectEvent(() => onClosed?.())

  useEffect(() => {
    if (wasVisible.current && !visible && Platform.OS !== 'ios') reportClosed()
    wasVisible.current = visible
    return visible ? overlayOpened() : undefined
  }, [visible])

  return (
    <ModalWindow
      {...rest}
      visible={stands}
      onDismiss={() => {
        reportGone()
        onClosed?.()
      }}
    >
      <FootScope>
        <Detached>{children}</Detached>
        <NoticeHost />
      </FootScope>
    </ModalWindow>
  )
}

/** Tells the waiting windows of this one's exit. Gives the function that reports its end. */
function useExits(stands: boolean, isLeaving: boolean): () => void {
  const endExit = useRef<() => void>(undefined)

  useLayoutEffect(() => {
    if (!stands) return
    return () => {
      endExit.current = windowLeaves()
    }
  }, [stands])
  useLayoutEffect(() => (stands && isLeaving ? windowLeaves() : undefined), [stands, isLeaving])

  return () => endExit.current?.()
}

/** A sheet is often declared inside a field, a form or another sheet. On screen it is part of none of them. */
function Detached({ children }: PropsWithChildren) {
  return (
    <FieldLabel value={undefined}>
      <ScrollContext value={undefined}>
        <SheetContext value={undefined}>
          <FlowScope>{children}</FlowScope>
        </SheetContext>
      </ScrollContext>
    </FieldLabel>
  )
}
