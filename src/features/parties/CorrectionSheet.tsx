import { StyleSheet } from 'react-native'

import type { PartyEntry } from '@/core/parties/partyEntry'
import { TenderFields } from '@/features/parties/TenderFields'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'
import { AmountFields } from './AmountFields'
import { type AccountRef, type CorrectionKind, useCorrection } from './useCorrection'

type CorrectionSheetProps = {
  kind: CorrectionKind
  account: AccountRef
  /** What was owed before the books began, as it is recorded now. */
  opening?: PartyEntry
  onSaved: () => void
  onClose: () => void
}

const WAYS = {
  customer: [
    { value: 'add', label: 'يزيد عليه' },
    { value: 'sub', label: 'خصم / إسقاط' },
    { value: 'held', label: 'أمانة عنده' },
  ],
  supplier: [
    { value: 'add', label: 'يزيد ما علينا له' },
    { value: 'sub', label: 'ينقص ما علينا له' },
  ],
} as const

// biome-ignore format: a table reads better in rows
const WORDS = {
  customer: {
    opening: { title: 'الرصيد السابق', label: 'ما كان عليه', hint: 'ما كان عليه قبل استخدام التطبيق. اتركه فارغًا لحذفه.' },
    adjust: { title: 'تسوية الحساب', label: 'مبلغ التسوية', hint: 'تصحيح يدوي، خلاف على سعر، أو إسقاط دين.' },
  },
  supplier: {
    opening: { title: 'الرصيد السابق', label: 'ما كان له عندك', hint: 'ما كان له قبل استخدام التطبيق. اتركه فارغًا لحذفه.' },
    adjust: { title: 'تسوية الحساب', label: 'مبلغ التسوية', hint: 'تصحيح يدوي، خلاف على سعر، أو خصم منه.' },
  },
}

/** Writes straight onto an account: what was owed before the books, or a correction of what is owed. */
export function CorrectionSheet({ kind, account, opening, onSaved, onClose }: CorrectionSheetProps) {
  const { party } = account
  const form = useCorrection(kind, account, opening, onSaved)
  const { title, ...words } = WORDS[party][kind]
  return (
    <FormSheet
      title={title}
      action="حفظ"
      saving={form}
      incomplete={!form.isReady}
      isTyped={form.isTyped}
      closeWord="رجوع"
      onSave={form.save}
      onClose={onClose}
    >
      <AmountFields
        {...words}
        amount={form.money}
        mayBeForeign={party === 'supplier' && kind === 'opening'}
      />
      {kind === 'adjust' && (
        <>
          <Segmented options={WAYS[party]} value={form.way} onChange={form.setWay} />
          {form.way === 'held' && (
            <>
              <Muted style={styles.note}>مبلغ استلمته منه، ينقص من حسابه ويُخصم من فواتيره القادمة.</Muted>
              <TenderFields label="كيف وصلت" tender={form.tender} />
            </>
          )}
          <Field label="ملاحظة" hint="اختيارية">
            <Input placeholder="سبب القيد" value={form.note} onChangeText={form.setNote} />
          </Field>
        </>
      )}
    </FormSheet>
  )
}

const styles = StyleSheet.create({ note: { marginTop: -4 } })
