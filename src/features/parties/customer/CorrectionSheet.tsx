/*
 * Shows the form for two kinds of correction on a customer's account, with the kind choosing the
 * words and the fields. The sheet keeps no state of its own: what is typed, the way, the note, the
 * tender, the error and the saving all live in `useCorrection`. An opening balance asks for an
 * amount alone, while an adjustment asks also for its way and a note, and for the tender when the
 * money is held for him.
 */
import { StyleSheet } from 'react-native'

import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { TenderFields } from '@/features/parties/TenderFields'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { Muted } from '@/ui/text/Muted'
import { type CorrectionKind, useCorrection } from './useCorrection'

type CorrectionSheetProps = {
  kind: CorrectionKind
  customerId: RecordId
  /** What he owed before the books began, as it is recorded now. */
  opening?: MoneyAmount
  onSaved: () => void
  onClose: () => void
}

/**
 * `as const` keeps the values as literals, so the chosen way can be typed by them. Only 'held'
 * brings up the explanation and the tender fields, because there money has really been received.
 */
const WAYS = [
  { value: 'add', label: 'يزيد عليه' },
  { value: 'sub', label: 'خصم / إسقاط' },
  { value: 'held', label: 'أمانة عنده' },
] as const

// biome-ignore format: a table reads better in rows
const WORDS = {
  opening: { title: 'الرصيد السابق', label: 'ما كان عليه', hint: 'ما كان عليه قبل استخدام التطبيق. اتركه فارغًا لحذفه.' },
  adjust: { title: 'تسوية الحساب', label: 'مبلغ التسوية', hint: 'تصحيح يدوي، خلاف على سعر، أو إسقاط دين.' },
}

/** Writes straight onto a customer's account: what he owed before the books, or a correction of what he owes. */
export function CorrectionSheet({ kind, customerId, opening = 0, onSaved, onClose }: CorrectionSheetProps) {
  const symbol = useSetting('currencySymbol')
  // An account with no opening balance on record goes in as 0, by the default of the prop.
  // `onSaved` is handed to the hook, while `onClose` stays with the sheet.
  const form = useCorrection(kind, customerId, opening, onSaved)
  // `WORDS` needs an entry for each kind, since its title, label and hint are read here without a
  // fallback.
  const { title, label, hint } = WORDS[kind]
  // One busy flag holds both the sheet and its button while a save is under way, and the button
  // also waits until the form is ready.
  return (
    <EditSheet
      title={title}
      closeWord="رجوع"
      busy={form.isBusy}
      onClose={onClose}
      footer={
        <>
          <RefusalNote text={form.error} />
          <Button busy={form.isBusy} disabled={!form.isReady} onPress={form.save}>
            حفظ
          </Button>
        </>
      }
    >
      <Field label={`${label} (${symbol})`} hint={hint}>
        <NumericInput autoFocus placeholder="0" value={form.typed} onChangeText={form.setTyped} />
      </Field>
      {kind === 'adjust' && (
        <>
          <Segmented options={WAYS} value={form.way} onChange={form.setWay} />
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
    </EditSheet>
  )
}

/**
 * The negative margin draws the explanation closer to the choice above it, which it belongs to.
 */
const styles = StyleSheet.create({ note: { marginTop: -4 } })
