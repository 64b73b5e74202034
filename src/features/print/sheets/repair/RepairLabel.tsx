/*
 * Prints a strip for a roll, with the customer and the ticket number on top and the device, its
 * fault and the dates below. The roll's width is settled first, and the type scale made from it
 * sets the sizes of the text. Phone, serial and promised day appear only where they are filled in,
 * and the status only once it is no longer 'received'.
 */
import type { ReactNode } from 'react'

import type { RepairSheetView } from '@/core/repairs/repairSheet'
import { STATUS_LABEL } from '@/core/repairs/workOrders'
import { formatDay } from '@/core/values/days'
import type { SheetSetting } from '@/features/print/document'
import { N } from '@/features/print/kit/figures'
import { RollArticle, rollOf, rollType } from '@/features/print/sheets/RollArticle'

/** Sticks on the device, so that it is found again. */
export function RepairLabel({
  sheet,
  setting,
}: {
  sheet: RepairSheetView
  setting: SheetSetting
}): ReactNode {
  const { settings } = setting
  const paper = rollOf(setting.paper)
  // Gives plain numbers, which React writes out as pixels.
  const px = rollType(paper, { narrow: 0.85, smallest: 12 })
  const day = (text: string) => <N>{formatDay(text, settings.dateFormat)}</N>
  // The ticket number is set from a base of 34 on the 58mm roll and 40 on another. Its box does
  // not shrink and may take up to 60% of the width, so a long customer name gives way and wraps.
  return (
    <RollArticle
      name="repair-label"
      settings={settings}
      paper={paper}
      style={{ paddingBottom: '3mm', fontSize: px(14), lineHeight: 1.3 }}
    >
      <div
        style={{
          display: 'flex',
          alignItems: 'flex-start',
          justifyContent: 'space-between',
          gap: '2mm',
          paddingBottom: '1mm',
          borderBottom: '2px solid #000000',
        }}
      >
        <div style={{ minWidth: 0 }}>
          <b style={{ fontSize: px(16) }}>{sheet.customerName}</b>
          {sheet.customerPhone && (
            <div>
              <N>{sheet.customerPhone}</N>
            </div>
          )}
        </div>
        <div style={{ flexShrink: 0, maxWidth: '60%', textAlign: 'end' }}>
          <div style={{ fontSize: px(12) }}>تذكرة</div>
          <div style={{ fontSize: px(paper === '58mm' ? 34 : 40), fontWeight: 700, lineHeight: 1 }}>
            <N>{sheet.number}</N>
          </div>
        </div>
      </div>
      <div style={{ marginTop: '1mm', fontSize: px(16), fontWeight: 700 }}>{sheet.device}</div>
      {sheet.serial && (
        <div style={{ fontSize: px(13) }}>
          <N>{sheet.serial}</N>
        </div>
      )}
      <div style={{ marginTop: '1mm' }}>{sheet.fault}</div>
      <div style={{ marginTop: '1mm', fontSize: px(12) }}>
        {day(sheet.date)}
        {sheet.promisedOn && <> · التسليم {day(sheet.promisedOn)}</>}
        {sheet.status !== 'received' && ` · ${STATUS_LABEL[sheet.status]}`}
      </div>
    </RollArticle>
  )
}
