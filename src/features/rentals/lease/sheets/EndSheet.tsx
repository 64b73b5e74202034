/*
 * Asks for the day a lease ends and an optional note, then passes both to `endLease`. The day
 * starts from a suggestion and can be changed, while the end written in the lease is shown in the
 * text for comparison. The sheet closes after the booking succeeds; on failure it stays open with
 * the refusal above the button.
 */
import { endLease } from '@/books/rentals/leases'
import type { Lease } from '@/core/rentals/leases'
import { formatDay, isoDay } from '@/core/values/days'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'
import { DayField } from '@/ui/pickers/DayField'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { Muted } from '@/ui/text/Muted'

export function EndSheet({ lease, onClose }: { lease: Lease; onClose: () => void }) {
  const endOn = formatDay(lease.endOn, useSetting('dateFormat'))
  const { fields, type, isTyped } = useTypedFields(() => {
    const today = isoDay()
    // ISO days compare correctly as text. On 10 March 2025 a lease that ran out on 28 February
    // suggests 28 February, and one running to 31 December suggests 10 March.
    const isOver = lease.endOn < today
    return { endedOn: isOver ? lease.endOn : today, note: '' }
  }, `lease end ${lease.id}`)
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر إنهاء العقد. حاول مجددًا.'),
  )

  const save = () =>
    submit(async () => {
      // The fields are passed as they are, so a field added to the form's starting values would
      // reach `endLease` too.
      await endLease(lease.id, fields)
      onClose()
    })

  return (
    <EditSheet
      title="إنهاء العقد"
      busy={isBusy}
      isTyped={isTyped}
      onClose={onClose}
      footer={
        <>
          <RefusalNote text={error} />
          <Button variant="danger" busy={isBusy} onPress={save}>
            إنهاء العقد
          </Button>
        </>
      }
    >
      <Muted>
        {`لا تصدر فواتير إيجار بعد تاريخ الإنهاء، وتصبح الوحدة شاغرة من اليوم التالي، ويُسوّى التأمين من صفحة العقد. نهاية العقد المكتوبة ${endOn}.`}
      </Muted>
      <DayField label="تاريخ الإنهاء" value={fields.endedOn} onChange={(endedOn) => type({ endedOn })} />
      <Field label="سبب أو ملاحظة" hint="اختياري">
        <Input
          placeholder="مثال: غادر المستأجر مبكرًا"
          value={fields.note}
          onChangeText={(note) => type({ note })}
        />
      </Field>
    </EditSheet>
  )
}
