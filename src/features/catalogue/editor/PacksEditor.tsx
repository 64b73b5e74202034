/*
 * Edits the packs of a product, one block of fields to a pack, and warns beside a pack whose size,
 * name, price or barcode doesn't fit the base unit. The rows belong to the caller: adding,
 * changing and removing each hand a new array to `onChange`. The warnings are worked out from the
 * typed texts at each render and stop nothing here.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import { isMostlyPart } from '@/core/catalogue/anotherUnit'
import { baseUnitOf, behindFigure, MAX_PACKS } from '@/core/catalogue/packs'
import { isPartRow, type PackRow } from '@/core/catalogue/productForm'
import { cleanReference } from '@/core/records/fieldCleaners'
import { newId, type RecordId } from '@/core/records/record'
import { LIMITS } from '@/core/sales/formChoices'
import { type MoneyAmount, parseMoney, roundShare, toDecimalString } from '@/core/values/money'
import { formatNumber } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { FigureField } from '@/features/catalogue/FigureField'
import { TextField } from '@/features/parties/fields/partyInputs'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { Hint } from '@/ui/forms/Hint'
import { LineIcon } from '@/ui/icons/LineIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { BarcodeField } from './BarcodeField'
import { FormCard, Pair } from './FormCard'

type PacksEditorProps = {
  rows: readonly PackRow[]
  onChange: (rows: readonly PackRow[]) => void
  /** The base unit's name. */
  unit: string
  /** What one of that sells for, where it is sure that one is meant. */
  unitPrice?: MoneyAmount
  /** What is printed on one of that. */
  barcode: string
  /**
   * Goes down to the barcode field of each pack, which needs to know whose code is being typed.
   */
  productId: RecordId
  /** What is asked once the packs are named. */
  children?: ReactNode
}

/**
 * An edited or removed row is found by identity, not by its name or key. A row object that is no
 * longer in `rows` would match nothing, and the edit would be lost.
 */
export function PacksEditor({
  rows,
  onChange,
  unit,
  unitPrice,
  barcode,
  productId,
  children,
}: PacksEditorProps) {
  const { c } = useTheme()
  const baseUnit = baseUnitOf({ unit })
  // The new id serves as the React key and survives renaming, so the fields of one pack keep their
  // state when another is removed. The figures begin as empty texts, since a zero would look like
  // something typed.
  const add = () => onChange([...rows, { key: newId(), unit: '', per: '', price: '', barcode: '' }])
  return (
    <FormCard title="العبوات" note={`البيع والشراء بالكرتونة أو العلبة، والمخزون يُحسب بوحدة «${baseUnit}».`}>
      {rows.map((row) => (
        <PackFields
          key={row.key}
          row={row}
          baseUnit={baseUnit}
          unitPrice={unitPrice}
          unitCode={barcode}
          productId={productId}
          onChange={(changed) => onChange(rows.map((each) => (each === row ? changed : each)))}
          onRemove={() => onChange(rows.filter((each) => each !== row))}
        />
      ))}
      {children}
      {rows.length < MAX_PACKS && (
        <Button variant="secondary" icon={<LineIcon name="plus" size={16} color={c.ink} />} onPress={add}>
          أضف عبوة
        </Button>
      )}
    </FormCard>
  )
}

/** From so many times as much on, a pack holds more than is said. */
const FAR_DEARER = 2

type PackFieldsProps = {
  row: PackRow
  baseUnit: string
  unitPrice?: MoneyAmount
  unitCode: string
  productId: RecordId
  onChange: (row: PackRow) => void
  onRemove: () => void
}

function PackFields({
  row,
  baseUnit,
  unitPrice = 0,
  unitCode,
  productId,
  onChange,
  onRemove,
}: PackFieldsProps) {
  const { c } = useTheme()
  const symbol = useSetting('currencySymbol')
  const { unit, per } = row
  // A part row is read the other way round: its number says how many of it are in the base unit.
  const isPart = isPartRow(row)
  const decimals = useSetting('decimals')
  const price = parseMoney(row.price, decimals)
  const size = parseQty(per)
  // What the pack sells for if its price is left empty. A strip at 2.5 with four to a box gives 10
  // for the box. For a part it is divided: 24 for a carton of 24 gives 1. The placeholder waits
  // for a size above zero, so no division by zero is shown.
  const followed = roundShare(isPart ? unitPrice / size : unitPrice * size, decimals)
  // One that was begun as a pack may be the unit by now.
  const isUnit = unit.trim() === baseUnit
  // An equal price counts too: a box at 70 beside a piece at 70 suggests that the price above is
  // that of the box. An empty pack price raises no doubt, and neither does a missing unit price,
  // which is 0 here.
  const isSmaller = !isPart && !isUnit && unit.trim() !== '' && price > 0 && price <= unitPrice
  // Twelve pieces don't cost as much as twelve boxes of them.
  const isFarDearer = !isPart && !isUnit && followed > 0 && price >= followed * FAR_DEARER
  // Both barcodes are cleaned before they are compared, so Arabic digits match Latin ones. The
  // check for undefined keeps two empty barcodes from counting as the same.
  const code = cleanReference(row.barcode)
  const isOfUnit = !isUnit && code !== undefined && code === cleanReference(unitCode)
  // Spreading the row first keeps its key and its proposed price while one text changes.
  const change = (field: keyof PackRow) => (text: string) => onChange({ ...row, [field]: text })
  return (
    <View style={[styles.pack, { borderColor: c.ruleSoft }]}>
      <View style={styles.line}>
        <View style={styles.field}>
          <TextField
            label="اسم العبوة"
            placeholder="كرتونة"
            maxLength={LIMITS.unit}
            value={unit}
            onChange={change('unit')}
          />
        </View>
        <FigureField
          label={isPart ? `عددها في «${baseUnit}»` : `عدد «${baseUnit}» فيها`}
          value={per}
          onChange={change('per')}
        />
        <IconButton label={`إزالة العبوة ${unit}`} onPress={onRemove}>
          <LineIcon name="close" size={18} color={c.muted} />
        </IconButton>
      </View>
      {per !== '' && size < 1 && (
        <Hint tone={c.warn}>
          {`لا تُحفظ عبوة أصغر من «${baseUnit}». لتبيع بالأصغر، اجعله وحدة الصنف وأضف «${baseUnit}» عبوة.`}
        </Hint>
      )}
      {!isPart && !isSmaller && isMostlyPart(unit.trim(), baseUnit) && (
        <Hint tone={c.warn}>
          {`«${unit.trim()}» أصغر من «${baseUnit}» عادةً. لتبيع به، اجعله وحدة الصنف وأضف «${baseUnit}» عبوة.`}
        </Hint>
      )}
      {isSmaller && (
        <Hint tone={c.warn}>
          {`سعر «${unit.trim()}» لا يزيد على سعر البيع أعلاه. اكتب أعلاه سعر «${baseUnit}»، وإن كان «${unit.trim()}» أصغر فاجعله وحدة الصنف.`}
        </Hint>
      )}
      {isFarDearer && (
        <Hint tone={c.warn}>
          {`سعرها أكبر بكثير من سعر ${formatNumber(size)} ${behindFigure(baseUnit)}: ${toDecimalString(followed, decimals)}. راجع العدد والسعر.`}
        </Hint>
      )}
      <Pair>
        <FigureField
          label={`سعرها (${symbol})`}
          hint={row.proposed ? undefined : `إن تُرك فارغًا: سعر الوحدة ${isPart ? '÷' : '×'} العدد.`}
          placeholder={
            row.proposed ?? (unitPrice > 0 && size > 0 ? toDecimalString(followed, decimals) : undefined)
          }
          value={row.price}
          onChange={change('price')}
        />
        <View style={styles.field}>
          <BarcodeField
            label="باركود العبوة"
            hint="اختياري."
            warning={isOfUnit ? `الرقم نفسه لباركود «${baseUnit}»، فلا تُباع به العبوة.` : undefined}
            value={row.barcode}
            productId={productId}
            onChange={change('barcode')}
          />
        </View>
      </Pair>
    </View>
  )
}

const styles = StyleSheet.create({
  pack: { gap: 12, paddingTop: 14, borderTopWidth: StyleSheet.hairlineWidth },
  line: { flexDirection: 'row', alignItems: 'flex-end', gap: 10 },
  field: { flex: 1 },
})
