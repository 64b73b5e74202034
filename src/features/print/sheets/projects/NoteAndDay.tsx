import type { ReactNode } from 'react'

import { formatDay, type IsoDay } from '@/core/values/days'
import type { SheetSetting } from '@/features/print/document'
import { pxAt } from '@/features/print/kit/DocHead'
import { N } from '@/features/print/kit/figures'
import { softInk } from '@/features/print/kit/palette'

type NoteAndDayProps = { setting: SheetSetting; label: string; note?: string; date: IsoDay }

/** What a voucher of a project says last: its note, and the day on which it was written. */
export function NoteAndDay({ setting, label, note, date }: NoteAndDayProps): ReactNode {
  const px = pxAt(setting.k)
  return (
    <>
      {note && (
        <div style={{ marginTop: '2mm', fontSize: px(12), overflowWrap: 'anywhere' }}>
          {label}: {note}
        </div>
      )}
      <div style={{ marginTop: '2mm', color: softInk(setting), fontSize: px(10.5) }}>
        حُرِّر <N>{formatDay(date, setting.settings.dateFormat)}</N>
      </div>
    </>
  )
}
