import { type PropsWithChildren, useEffect, useEffectEvent, useRef } from 'react'
import { Platform } from 'react-native'

import { FlowScope } from '@/ui/flow/FlowScope'
import { FieldLabel } from '@/ui/forms/fieldLabel'
import { ScrollContext } from '@/ui/keyboard/ScrollContext'
import { NoticeHost } from './AboveSheets'
import { ModalWindow, type ModalWindowProps } from './ModalWindow'
import { overlayOpened } from './overlays'
import { SheetContext } from './SheetContext'

type SheetWindowProps = Omit<ModalWindowProps, 'onDismiss'> & {
  /** `visible` has turned false and the window is gone: another page or dialog may follow. */
  onClosed?: () => void
}

/** The window of every sheet. It counts as an overlay, and its fields are walked on their own. */
export function SheetWindow({ visible, onClosed, children, ...rest }: SheetWindowProps) {
  const wasVisible = useRef(visible)
  const reportClosed = useEffectEvent(() => onClosed?.())

  useEffect(() => {
    if (wasVisible.current && !visible && Platform.OS !== 'ios') reportClosed()
    wasVisible.current = visible
    return visible ? overlayOpened() : undefined
  }, [visible])

  return (
    <ModalWindow {...rest} visible={visible} onDismiss={onClosed}>
      <Detached>{children}</Detached>
      <NoticeHost />
    </ModalWindow>
  )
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
