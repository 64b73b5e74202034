/*
 * Opens a new custody or changes an existing one, depending on whether one is passed in. The
 * holder is either a member picked from the roster or an outsider known by name alone, and picking
 * a member fills in the name and perhaps the title, both of which can still be edited. On saving,
 * the empty holder and the limit's text are turned into the values that the books take.
 */
import { saveCustody } from '@/books/projects/custody/custodies'
import type { StaffCustody } from '@/core/projects/site/custody'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { memberRole, ROLE_LABEL, type ShopMembership } from '@/core/team/membership'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { memberName } from '@/features/team/wording'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { Picker } from '@/ui/pickers/Picker'
import { FormSheet } from '@/ui/sheets/FormSheet'

type CustodyFormProps = {
  /** The one to change. */
  custody?: StaffCustody
  /** Absent while it loads. */
  roster: readonly ShopMembership[] | undefined
  /**
   * Gets the id of a new custody as well as of a changed one, and is called before `onClose`.
   */
  onSaved?: (id: RecordId) => void
  onClose: () => void
}

/** Stands for whoever has no account. */
const OUTSIDER = ''

/**
 * The roster falls back to an empty list while it loads, so the form can be used at once; the
 * options fill up on a later render.
 */
export function CustodyForm({ custody, roster = NO_ROWS, onSaved, onClose }: CustodyFormProps) {
  const decimals = useSetting('decimals')
  const {
    fields,
    type,
    isTyped,
    id: idOfNew,
  } = useTypedFields(
    () => ({
      holderUid: custody?.holderUid ?? OUTSIDER,
      holderName: custody?.holderName ?? '',
      title: custody?.title ?? '',
      limit: custody?.limit ? toDecimalString(custody.limit, decimals) : '',
    }),
    `custody ${custody?.id}`,
  )
  // An existing custody keeps its id, so the save changes it; the id that comes with the fields
  // serves only for a new one.
  const id = custody?.id ?? idOfNew
  const saving = useSubmit()

  // An outsider, or a holder who isn't in the roster, changes only the uid and leaves the name as
  // typed. A member replaces the name, but the title is filled only if it is empty and he is an
  // engineer. A title already there stays, even when it was filled in by an earlier pick.
  const pick = (uid: string) => {
    const member = roster.find((row) => row.uid === uid)
    if (!member) return type({ holderUid: uid })
    const isEngineer = memberRole(member) === 'engineer'
    const title = fields.title || (isEngineer ? ROLE_LABEL.engineer : '')
    type({ holderUid: uid, holderName: memberName(member, ''), title })
  }
  const save = () =>
    saving.submit(async () => {
      // The two fields that need converting are taken out, and the rest, name and title, are
      // passed on as typed. An outsider's empty uid is saved as undefined.
      const { holderUid, limit, ...typed } = fields
      await saveCustody({
        ...typed,
        id,
        holderUid: holderUid || undefined,
        limit: parseFilled(limit, decimals, custody?.limit),
      })
      // The order matters to the list of custodies: its handler queues the move to the new page
      // while this sheet is still open, and closing follows.
      onSaved?.(id)
      onClose()
    })

  return (
    <FormSheet
      title={custody ? 'تعديل العهدة' : 'عهدة جديدة'}
      action={custody ? 'احفظ' : 'افتح العهدة'}
      saving={saving}
      isTyped={isTyped}
      onSave={save}
      onClose={onClose}
    >
      <Picker
        label="صاحب العهدة"
        title="لمن العهدة؟"
        value={fields.holderUid}
        options={holderOptions(roster, custody)}
        onChange={pick}
      />
      <Field label="الاسم" hint={fields.holderUid ? 'كما يُكتب على سند الصرف والكشف' : undefined}>
        <Input
          placeholder="مثال: خالد"
          value={fields.holderName}
          onChangeText={(holderName) => type({ holderName })}
        />
      </Field>
      <Field label="الصفة (اختياري)">
        <Input
          placeholder="مثال: مهندس موقع، مسؤول المشتريات"
          value={fields.title}
          onChangeText={(title) => type({ title })}
        />
      </Field>
      <Field label="حد العهدة (اختياري)" hint="تنبيه حين تتجاوزه التغذية، ولا يمنعها">
        <NumericInput placeholder="0" value={fields.limit} onChangeText={(limit) => type({ limit })} />
      </Field>
    </FormSheet>
  )
}

/**
 * Members come first, then the current holder if the roster lacks him, and the outsider last.
 * Without the middle entry the picker would have no option for the value it holds, and its field
 * would look unset.
 */
function holderOptions(roster: readonly ShopMembership[], custody: StaffCustody | undefined) {
  const members = roster.map((member) => ({
    value: member.uid,
    label: memberName(member, 'بدون اسم'),
    detail: ROLE_LABEL[memberRole(member)],
  }))
  // For a new custody, or one held by an outsider, there is no uid, so no extra entry is added.
  const { holderUid, holderName = '' } = custody ?? {}
  // He has left the team, or it is still loading.
  const isMissing = holderUid && !members.some(({ value }) => value === holderUid)
  return [
    ...members,
    ...(isMissing ? [{ value: holderUid, label: holderName }] : []),
    { value: OUTSIDER, label: 'شخص من خارج الفريق', detail: 'بلا حساب في التطبيق، يُكتب اسمه' },
  ]
}
