/*
 * Gathers the optional details of a product inside MoreFields, which is told how many of the
 * fields on show are filled. Values come from `form` and edits go back through `change`, so
 * nothing is stored here. `offered` decides whether the other names and the supplier appear, and
 * the supplier also needs a list with someone in it.
 */
import { byId } from '@/core/records/lists'
import { LIMITS } from '@/core/sales/formChoices'
import { MoreFields } from '@/features/parties/fields/MoreFields'
import { LongField, TextField } from '@/features/parties/fields/partyInputs'
import { useSuppliers } from '@/store/views/lists'
import { Picker } from '@/ui/pickers/Picker'
import { CodeHint } from './CodeHint'
import type { EditorFields } from './useProductEditor'

/** What most products do without. */
export function DetailFields({ id, form, change, offered }: EditorFields) {
  // May be undefined, which is treated like an empty list: the picker is left out.
  const suppliers = useSuppliers()
  const asksForSupplier = offered.supplier && Boolean(suppliers?.length)
  // One who was deleted stays stored, in case he is restored.
  const supplierId = byId(suppliers).has(form.supplierId) ? form.supplierId : ''
  // Counts what can be seen here. A stored supplier who was deleted, or names that aren't offered,
  // would otherwise raise the number with nothing on show to explain it.
  const shown = [
    form.code,
    form.note,
    asksForSupplier ? supplierId : '',
    ...(offered.otherNames ? [form.altNames, form.scientificName] : []),
  ]
  // Trimming keeps a text of mere spaces from counting: the code «S-1» beside a note of one space
  // gives 1.
  return (
    <MoreFields filled={shown.filter((text) => text.trim() !== '').length}>
      <TextField
        label="رمز الصنف"
        hint={
          <CodeHint code={form.code} productId={id}>
            رقمك الخاص له، إن كان لك ترقيم.
          </CodeHint>
        }
        autoCapitalize="characters"
        autoComplete="off"
        maxLength={LIMITS.code}
        value={form.code}
        onChange={(text) => change('code', text)}
      />
      {offered.otherNames && (
        <>
          <TextField
            label="أسماء أخرى"
            hint="يُعثر عليه بها عند البحث. افصل بينها بفاصلة."
            value={form.altNames}
            onChange={(text) => change('altNames', text)}
          />
          <TextField
            label="الاسم العلمي"
            maxLength={120}
            value={form.scientificName}
            onChange={(text) => change('scientificName', text)}
          />
        </>
      )}
      {asksForSupplier && (
        <Picker
          label="المورّد المعتاد"
          value={supplierId}
          options={[
            { value: '', label: 'بدون مورّد' },
            ...(suppliers ?? []).map(({ id, name }) => ({ value: id, label: name })),
          ]}
          onChange={(id) => change('supplierId', id)}
        />
      )}
      <LongField
        label="ملاحظات"
        hint="لك وحدك، لا تُطبع."
        maxLength={LIMITS.note}
        value={form.note}
        onChange={(text) => change('note', text)}
      />
    </MoreFields>
  )
}
