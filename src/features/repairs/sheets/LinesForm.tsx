/*
 * Edits the parts and the labour of a ticket as rows of text, and writes them back as one list.
 * Rows come from the ticket, from the product picker or from a blank labour row, and lineOf turns
 * them into amounts for the totals and for saving. Saving first collects the goods that are new to
 * the catalogue, then checks the lines, then writes both in one call. The lines that the ticket
 * had on opening travel with the rows, so that the write can be held against what the user saw.
 */
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { newProducts } from '@/books/catalogue/newProducts'
import { setWorkOrderLines } from '@/books/repairs/workOrders'
import { NO_ROWS } from '@/core/records/lists'
import { linesProblem } from '@/core/repairs/intake'
import { LINE_KIND_LABEL, linesTotal, type WorkOrder } from '@/core/repairs/workOrders'
import { formatMoney } from '@/core/values/money'
import { refuseIf } from '@/core/values/refusal'
import { ProductPicker } from '@/features/catalogue/picker/ProductPicker'
import type { ProductPick } from '@/features/catalogue/picker/picks'
import { newGoodsOn, withNewGoods } from '@/features/sales/editor/formLines'
import { useCapabilities } from '@/store/team/capabilities'
import { isAlike } from '@/store/views/likeness'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Chip } from '@/ui/controls/Chip'
import { IconButton } from '@/ui/controls/IconButton'
import { Input, NumericInput } from '@/ui/forms/Input'
import { FixedFigure, LineFigure, LineFigures, LineSign, lineField } from '@/ui/forms/LineFigures'
import { useKeptTyping } from '@/ui/forms/useKeptForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { SumLine } from '@/ui/panels/figures'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type LineRow, labourRow, lineOf, partRow, rowsOf } from './lineRows'

export function LinesForm({ ticket, onDone }: { ticket: WorkOrder; onDone: () => void }) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  // Worked out once, when the sheet opens. Built anew on each render it would follow the ticket,
  // and a change that came in from elsewhere would look like typing.
  const [opening] = useState(() => rowsOf(ticket, decimals))
  // The stored lines that these rows were made from. It does not follow `ticket.lines` while the
  // sheet is open; taking the newer lines here would hide that they had changed.
  const [opened, setOpened] = useState(ticket.lines ?? NO_ROWS)
  const [rows, setRows] = useState<readonly LineRow[]>(opening)
  const isTyped = !isAlike(rows, opening, 2)
  // Kept with the lines that he saw: what the workshop wrote since is not replaced without a word.
  const typed = useMemo(() => (isTyped ? { rows, opened } : undefined), [isTyped, rows, opened])
  // Rows and `opened` have to be put back together. Old rows beside newer lines would pass for an
  // edit of lines that the user has not seen.
  useKeptTyping(`repair lines ${ticket.id}`, typed, (kept) => {
    setRows(kept.rows)
    setOpened(kept.opened)
  })
  const [isPicking, setPicking] = useState(false)
  const saving = useSubmit()
  // Only the row with this key is copied and merged; the others keep their objects. It builds on
  // the state before, so two changes in one go do not undo each other.
  const change = (key: string, fields: Partial<LineRow>) =>
    setRows((before) => before.map((row) => (row.key === key ? { ...row, ...fields } : row)))

  const save = () =>
    saving.submit(async () => {
      // Takes the rows and not the finished lines, since lineOf drops `key` and `toCatalogue`. One
      // new product may stand on several rows, which come here as `own`.
      const products = newGoodsOn(rows).map(({ id, name, lines: own }) => {
        // The first price that is not zero becomes the sale price in the catalogue: rows at 0 and
        // 25_000 give 25_000, and rows without a price give 0.
        const salePrice = own.map((row) => lineOf(row, decimals).unitPrice).find(Boolean) ?? 0
        // No cost is asked for on a ticket, so the product starts with a cost of 0.
        return { id, name, salePrice, costPrice: 0 }
      })
      // withNewGoods has to see the rows before lineOf does, for the same reason as above.
      const lines = withNewGoods(rows).map((row) => lineOf(row, decimals))
      // Stands before the write, so that a refused list stores neither lines nor products.
      refuseIf(linesProblem(lines, decimals))
      // Lines, the list they replace and the new products go in one call, so no product is written
      // here ahead of the lines that use it.
      await setWorkOrderLines(ticket.id, lines, opened, newProducts(products))
      onDone()
    })

  // Adds the picks below what is there. A part picked twice makes two rows; quantities are not
  // added up.
  const take = (picks: readonly ProductPick[]) => {
    setRows([...rows, ...picks.map((pick) => partRow(pick, decimals))])
    setPicking(false)
  }

  return (
    <FormSheet title="القطع والمصنعية" saving={saving} isTyped={isTyped} onSave={save} onClose={onDone}>
      <Muted size={12.5}>القطع تُخصم من المخزون عند التسليم فقط.</Muted>
      {rows.length === 0 && <Muted>لم تُضف قطع أو مصنعية بعد.</Muted>}
      {rows.map((row) => (
        <Line
          key={row.key}
          row={row}
          onChange={(fields) => change(row.key, fields)}
          onRemove={() => setRows(rows.filter(({ key }) => key !== row.key))}
        />
      ))}
      <View style={styles.buttons}>
        <Button
          variant="secondary"
          icon={<LineIcon name="plus" size={14} color={c.ink} />}
          onPress={() => setPicking(true)}
          style={styles.half}
        >
          أضف قطعة
        </Button>
        <Button
          variant="secondary"
          icon={<LineIcon name="plus" size={14} color={c.ink} />}
          onPress={() => setRows([...rows, labourRow()])}
          style={styles.half}
        >
          أضف مصنعية
        </Button>
      </View>
      <SumLine
        isResult
        label="الإجمالي"
        amount={linesTotal(
          rows.map((row) => lineOf(row, decimals)),
          decimals,
        )}
      />
      {isPicking && (
        <ProductPicker
          initialQuery=""
          decimals={decimals}
          symbol={symbol}
          onPick={take}
          onClose={() => setPicking(false)}
        />
      )}
    </FormSheet>
  )
}

type LineProps = { row: LineRow; onChange: (fields: Partial<LineRow>) => void; onRemove: () => void }

/**
 * Holds no state of its own: each keystroke goes up through onChange as a partial row and comes
 * back as `row`. A row with a product shows its name as fixed text, while a typed part or labour
 * has an input for it.
 */
function Line({ row, onChange, onRemove }: LineProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  // Binds just the prices of catalogue products. Labour and typed parts have no price to fall back
  // on, so theirs can be typed by whoever has the form open.
  const { changePrices } = useCapabilities()
  const { kind, productId, name, qty, price, toCatalogue } = row
  const label = LINE_KIND_LABEL[kind]
  // Names the row for screen readers. A name that is blank or all spaces falls back to the label
  // of its kind, so the remove button and the figures still say what they belong to.
  const named = name.trim() || label
  return (
    <Card style={styles.line}>
      <View style={styles.head}>
        <Chip tone={kind === 'part' ? 'accent' : 'neutral'}>{label}</Chip>
        {productId ? (
          <Text bold numberOfLines={1} grow>
            {name}
          </Text>
        ) : (
          <Input
            aria-label={kind === 'part' ? 'اسم القطعة' : 'اسم المصنعية'}
            placeholder={kind === 'part' ? 'اسم القطعة' : 'مثال: تغيير الشاشة'}
            autoFocus={name === ''}
            maxLength={120}
            value={name}
            onChangeText={(text) => onChange({ name: text })}
            style={styles.grows}
          />
        )}
        {toCatalogue && <Chip tone="accent">يُحفظ</Chip>}
        <IconButton label={`احذف ${named}`} onPress={onRemove}>
          <LineIcon name="close" size={16} color={c.debt} />
        </IconButton>
      </View>
      <LineFigures>
        <LineFigure isQuantity caption="الكمية">
          <NumericInput
            aria-label={`الكمية، ${named}`}
            value={qty}
            style={lineField}
            onChangeText={(text) => onChange({ qty: text })}
          />
        </LineFigure>
        <LineSign>×</LineSign>
        <LineFigure caption={`السعر (${symbol})`}>
          {changePrices || !productId ? (
            <NumericInput
              aria-label={`السعر، ${named}`}
              placeholder="0"
              value={price}
              style={lineField}
              onChangeText={(text) => onChange({ price: text })}
            />
          ) : (
            <FixedFigure figure={price || '0'} />
          )}
        </LineFigure>
        <LineSign>=</LineSign>
        <LineFigure caption="الإجمالي">
          <FixedFigure bold figure={writtenTotal(row, decimals)} />
        </LineFigure>
      </LineFigures>
    </Card>
  )
}

/**
 * Sends the one row through linesTotal, so that its figure follows the same arithmetic as the sum
 * at the foot. A quantity of 2 at 1_500 comes to 3_000.
 */
const writtenTotal = (row: LineRow, decimals: number) =>
  formatMoney(linesTotal([lineOf(row, decimals)], decimals), decimals)

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', gap: 8 },
  half: { flex: 1, paddingHorizontal: 8 },
  line: { padding: 12, gap: 8 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  grows: { flex: 1 },
})
