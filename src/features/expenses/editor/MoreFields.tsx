import { Pressable, StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { TypedGoodsFields } from '@/features/catalogue/TypedGoodsFields'
import { ProjectPicker } from '@/features/projects/ProjectPicker'
import { useCapabilities } from '@/store/team/capabilities'
import { useProperties, useUnits } from '@/store/views/rentals'
import { useHasModule } from '@/store/views/settings'
import { TickBox } from '@/ui/controls/TickBox'
import { Picker } from '@/ui/pickers/Picker'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import type { ExpenseForm } from './expenseForm'
import { SupplierField } from './SupplierField'

type MoreFieldsProps = {
  form: ExpenseForm
  change: (fields: Partial<ExpenseForm>) => void
  /** Whose account it was paid on is then settled, too. */
  isFixed: boolean
}

export function hasMore({ supplierId, stockPurchase, projectId, propertyId }: ExpenseForm): boolean {
  return Boolean(supplierId || stockPurchase || projectId || propertyId)
}

/** What most expenses are without: a supplier's account, goods for sale, a project, a property. */
export function MoreFields({ form, change, isFixed }: MoreFieldsProps) {
  const { manageExpenses } = useCapabilities()
  const hasRentals = useHasModule('rentals')
  return (
    <>
      {manageExpenses && (
        <SupplierField
          label="دفعة على حساب مورّد"
          hint="تُنقص ما عليك له، ولا تُحسب مصروفًا مرة ثانية."
          value={form.supplierId}
          onChange={(supplierId) => change({ supplierId })}
          readOnly={isFixed}
        />
      )}
      {!form.supplierId && (
        <StockBox checked={form.stockPurchase} onChange={(stockPurchase) => change({ stockPurchase })} />
      )}
      {!form.supplierId && form.stockPurchase && (
        <TypedGoodsFields
          purchase={form}
          chosen={form.goodsIds}
          onChange={(goodsIds) => change({ goodsIds })}
        />
      )}
      <ProjectPicker value={form.projectId} onChange={(projectId) => change({ projectId })} />
      {hasRentals && (
        <PropertyFields
          propertyId={form.propertyId}
          unitId={form.unitId}
          onProperty={(propertyId) => change({ propertyId, unitId: '' })}
          onUnit={(unitId) => change({ unitId })}
        />
      )}
    </>
  )
}

function StockBox({ checked, onChange }: { checked: boolean; onChange: (checked: boolean) => void }) {
  return (
    <Pressable
      role="checkbox"
      aria-checked={checked}
      onPress={() => onChange(!checked)}
      style={({ pressed }) => [styles.box, pressed && styles.pressed]}
    >
      <TickBox on={checked} size={20} />
      <View style={styles.words}>
        <Text bold>شراء بضاعة للبيع</Text>
        <Muted size={12}>لا يُخصم من الربح، تُحتسب تكلفته عند بيع البضاعة، فلا يُحسب مرتين.</Muted>
      </View>
    </Pressable>
  )
}

type PropertyFieldsProps = {
  /** The empty text for none. */
  propertyId: RecordId
  unitId: RecordId
  onProperty: (propertyId: RecordId) => void
  onUnit: (unitId: RecordId) => void
}

/** Files a record under a property, and one of its units, in a business that has any. */
function PropertyFields({ propertyId, unitId, onProperty, onUnit }: PropertyFieldsProps) {
  const properties = useProperties()
  const units = useUnits(propertyId)
  if (!properties?.length) return null

  const optionOf = ({ id, name }: { id: RecordId; name: string }) => ({ value: id, label: name })
  const offered = properties.filter(({ id, archived }) => !archived || id === propertyId)
  return (
    <>
      <Picker
        label="العقار"
        hint="اختياري. يُحسب على العقار في صفحته."
        value={propertyId}
        options={[{ value: '', label: 'بدون عقار' }, ...offered.map(optionOf)]}
        onChange={onProperty}
      />
      {propertyId !== '' && units && units.length > 0 && (
        <Picker
          label="الوحدة"
          hint="اختيارية."
          value={unitId}
          options={[{ value: '', label: 'العقار كله' }, ...units.map(optionOf)]}
          onChange={onUnit}
        />
      )}
    </>
  )
}

const styles = StyleSheet.create({
  box: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
  words: { flex: 1 },
  pressed: { opacity: 0.6 },
})
