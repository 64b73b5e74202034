/** When a product's goods expire: its batches, the latest received first, and what can be done with each. */
import { useState } from 'react'

import { deleteBatch, saveBatch } from '@/books/stock/batches'
import { inPacks } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type LiveBatch, looseQty, type StockBatch } from '@/core/stock/batches'
import { batchName, expiryWords } from '@/core/stock/expiryWords'
import { daysBetween, type IsoDay } from '@/core/values/days'
import { useMayManageCatalogue } from '@/features/catalogue/useMayManageCatalogue'
import type { WrittenOff } from '@/features/stock/expiry/WriteOffUndo'
import { WriteOffSheet } from '@/features/stock/WriteOffSheet'
import { type AlertButton, showAlert } from '@/platform/device/alerts'
import { useExpiryWindow, useProductBatches, useUnusedBatches } from '@/store/views/batches'
import { useCurrentDay } from '@/store/views/currentDay'
import { useHasModule, useSetting } from '@/store/views/settings'
import { LineIcon } from '@/ui/icons/LineIcon'
import { alertRefusal } from '@/ui/notices/refusals'
import { Footer } from '@/ui/panels/Footer'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { DayPicker } from '@/ui/pickers/DayPicker'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { AddBatchSheet } from './AddBatchSheet'

/** Among so many of the latest, the used-up ones are listed too. Years of deliveries would bury the form. */
const SHOWN = 12

/**
 * One value stands for all three sheets, so at most one can be open, and undefined means none is.
 * The day sheet carries the whole batch because the picker starts from its stored day, while a
 * write-off needs no more than the id.
 */
type OpenSheet =
  | { readonly kind: 'add' }
  | { readonly kind: 'day'; readonly batch: StockBatch }
  | { readonly kind: 'writeOff'; readonly batchId: RecordId }

/**
 * The result of a write-off is handed up to the owner of the panel, since nothing here keeps it or
 * offers to undo it.
 */
type BatchesPanelProps = { product: Product; onWrittenOff: (writtenOff: WrittenOff) => void }

/** Only for counted goods, and where the business keeps their days. */
export function BatchesPanel(props: BatchesPanelProps) {
  // The check stands in a component of its own, so that the hooks of DatedGoods run only for goods
  // that show the panel. Put inside DatedGoods, it would have to come after all of them.
  const hasBatches = useHasModule('batches')
  return hasBatches && props.product.trackStock ? <DatedGoods {...props} /> : null
}

function DatedGoods({ product, onWrittenOff }: BatchesPanelProps) {
  // Undefined until the batches are loaded, which differs from an empty list: the first shows the
  // loading text, the second the hint on how to add a day.
  const rows = useProductBatches(product.id)
  const [sheet, setSheet] = useState<OpenSheet>()
  const close = () => setSheet(undefined)
  // While the batches load, this is worked out as if there were none. That is why the sentence
  // about undated goods and the add button below both wait for the rows.
  const loose = looseQty(product, rows ?? NO_ROWS)
  const mayChange = useMayManageCatalogue()
  const today = useCurrentDay()
  // Three things hang on this: whether the day picker is open, the day it starts from, and the
  // batch that gets saved.
  const corrected = sheet?.kind === 'day' ? sheet.batch : undefined
  // Numbered devices do not spoil, though some got a day before they had numbers.
  if (product.serialized && !rows?.length) return null

  // The picker closes before the save is answered, so a refusal shows as an alert over the panel.
  // Closing does not lose the batch, as `corrected` is a constant of the render in which the day
  // was picked.
  const correct = async (expiresAt: IsoDay) => {
    close()
    try {
      if (corrected) await saveBatch({ id: corrected.id, productId: product.id, expiresAt })
    } catch (error) {
      alertRefusal(error, 'تعذّر الحفظ')
    }
  }

  // Numbered devices that have batches still show them, but get no button for adding more. The
  // undated quantity is told only beside at least one batch. The sheets stay in the tree and open
  // by `visible`, so each must cope with having no batch while closed.
  return (
    <>
      <Panel
        title="تواريخ الانتهاء"
        icon="calendar-date"
        count={rows?.length}
        action={
          mayChange && rows && !product.serialized
            ? { label: 'أضف تاريخ انتهاء', kind: 'add', onPress: () => setSheet({ kind: 'add' }) }
            : undefined
        }
      >
        {rows ? (
          <Batches
            product={product}
            rows={rows}
            onCorrect={(batch) => setSheet({ kind: 'day', batch })}
            onWriteOff={(batchId) => setSheet({ kind: 'writeOff', batchId })}
          />
        ) : (
          <Quiet>جارٍ التحميل…</Quiet>
        )}
        {rows && rows.length > 0 && loose > 0 && (
          <Quiet>{`بدون تاريخ انتهاء: ${inPacks(loose, product)}`}</Quiet>
        )}
      </Panel>
      <AddBatchSheet visible={sheet?.kind === 'add'} product={product} loose={loose} onClose={close} />
      <DayPicker
        future
        flow={false}
        visible={corrected !== undefined}
        title="صحّح تاريخ الانتهاء"
        value={corrected?.expiresAt ?? today}
        onPick={correct}
        onClose={close}
      />
      <WriteOffSheet
        visible={sheet?.kind === 'writeOff'}
        product={product}
        batchId={sheet?.kind === 'writeOff' ? sheet.batchId : undefined}
        onClose={close}
        onDone={onWrittenOff}
      />
    </>
  )
}

/**
 * Rows only report what was chosen. The sheets belong to DatedGoods, which is why both callbacks
 * lead there.
 */
type BatchesProps = {
  product: Product
  rows: readonly LiveBatch[]
  onCorrect: (batch: StockBatch) => void
  onWriteOff: (batchId: RecordId) => void
}

function Batches({ rows, ...actions }: BatchesProps) {
  const deletable = useUnusedBatches(actions.product.id)
  const [showsAll, setShowsAll] = useState(false)
  // The place is counted in the full list, the latest first, and whatever has stock is shown
  // however old it is. Of 20 batches, the first 12 always stay. If 3 of the other 8 have stock, 15
  // are shown and the footer offers the remaining 5.
  const shown = showsAll ? rows : rows.filter(({ left }, place) => left > 0 || place < SHOWN)
  // Has to stay below the hooks, which must run in the same order on each render.
  if (rows.length === 0) {
    return (
      <Quiet>لا تواريخ انتهاء بعد. يُكتب التاريخ في فاتورة الشراء، أو أضفه هنا لكمية موجودة على الرف.</Quiet>
    )
  }
  return (
    <>
      {shown.map((row) => (
        <BatchRow key={row.batch.id} row={row} isDeletable={deletable.includes(row.batch.id)} {...actions} />
      ))}
      {shown.length < rows.length && (
        <Footer
          label={`أظهر ما نفد أيضًا (${rows.length - shown.length})`}
          onPress={() => setShowsAll(true)}
        />
      )}
    </>
  )
}

type BatchRowProps = Omit<BatchesProps, 'rows'> & { row: LiveBatch; isDeletable: boolean }

function BatchRow({ row, product, isDeletable, onCorrect, onWriteOff }: BatchRowProps) {
  const { batch, left } = row
  const { c } = useTheme()
  const today = useCurrentDay()
  const window = useExpiryWindow()
  const name = batchName(batch, useSetting('dateFormat'), today)
  // Undefined in two cases, which the next line tells apart: the batch has no day, or nothing of
  // it is left and its day no longer matters.
  const daysLeft = batch.expiresAt && left > 0 ? daysBetween(today, batch.expiresAt) : undefined
  // Stock without a day gives `false` here, which the subtitle filters out along with a missing
  // lot code.
  const words = daysLeft === undefined ? left <= 0 && 'نفدت الكمية' : expiryWords(daysLeft)

  const toneOfDays = () => {
    // The order matters, as the second line relies on a known number within the window. With a
    // window of 30, a batch with 31 days left is muted, 30 down to 0 warns, and -1 has the colour
    // of debt.
    if (daysLeft === undefined || daysLeft > window) return c.muted
    return daysLeft < 0 ? c.debt : c.warn
  }

  const remove = async () => {
    try {
      await deleteBatch(batch.id)
    } catch (error) {
      alertRefusal(error, 'تعذّر الحذف')
    }
  }

  const mayChange = useMayManageCatalogue()
  // Stays empty for whoever may not manage the catalogue, and for a used-up batch that cannot be
  // deleted. The row then cannot be pressed and shows no arrow.
  const choices: AlertButton[] = []
  // Must come before the next choice, since correcting the day is offered only where a write-off
  // is already in the list. Stock that can be deleted gets write-off and delete, other stock gets
  // write-off and correct, and a used-up batch gets delete at most.
  if (mayChange && left > 0) choices.push({ text: 'إتلاف', onPress: () => onWriteOff(batch.id) })
  // An alert has room for three buttons. What can be deleted is added anew with the right day.
  if (mayChange && isDeletable) choices.push({ text: 'حذف', style: 'destructive', onPress: remove })
  else if (choices.length > 0) choices.push({ text: 'صحّح التاريخ', onPress: () => onCorrect(batch) })
  const ask = () => showAlert({ title: name, buttons: [...choices, { text: 'رجوع', style: 'cancel' }] })

  return (
    <PanelRow
      title={name}
      titleColor={left > 0 ? c.ink : c.muted}
      // A blank keeps the names of all rows on one height.
      subtitle={[words, batch.code && `رقم اللوت ${batch.code}`].filter(Boolean).join(' · ') || ' '}
      subtitleColor={toneOfDays()}
      subtitleLines={2}
      onPress={choices.length > 0 ? ask : undefined}
      trailing={
        <>
          <Text size={14} tone={left > 0 ? c.ink : c.muted}>
            {inPacks(left, product)}
          </Text>
          {choices.length > 0 && <LineIcon name="forward" size={16} color={c.muted} />}
        </>
      }
    />
  )
}
