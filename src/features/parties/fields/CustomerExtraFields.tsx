/*
 * Lays out the optional part of a customer's form inside a section that folds. It keeps no values
 * of its own: inputs read from the form's fields and write back through changeExtra. Payment
 * terms, the credit limit and the opening balance are drawn only where the form allows them. The
 * choices of group are gathered from fixed names, price lists and the customers already stored.
 */
import { useMemo } from 'react'

import { type CustomerExtras, groupSuggestions } from '@/core/parties/partyForms'
import { CUSTOMER_GROUPS, LIMITS } from '@/core/sales/formChoices'
import { useCustomers } from '@/store/views/lists'
import { usePriceLists } from '@/store/views/prices'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { PickOrType } from '@/ui/pickers/PickOrType'
import { FieldGroup, MoreFields } from './MoreFields'
import { OpeningField } from './OpeningField'
import { EmailField, LongField, PhoneField, ReferenceField, TermsPicker, TextField } from './partyInputs'
import type { ExtraForm } from './usePartyFields'

type CustomerExtraFieldsProps = {
  form: ExtraForm<CustomerExtras> & {
    /** He may set payment terms and a credit limit. */
    readonly maySetTerms: boolean
  }
}

/** All that may be known of a customer besides his name and phone. */
export function CustomerExtraFields({ form }: CustomerExtraFieldsProps) {
  // The opening is absent where the form does not offer it: useNewCustomer leaves it undefined for
  // whoever may not adjust accounts, and its field is then not drawn.
  const { fields, changeExtra, maySetTerms, hasProblem, opening } = form
  const symbol = useSetting('currencySymbol')
  // Ties an input to one field. Spreading at('city') gives it fields.city as its value and an
  // onChange that calls changeExtra('city', text). The key is typed, so a name outside
  // CustomerExtras does not compile.
  const at = (field: keyof CustomerExtras) => ({
    value: fields[field],
    onChange: (text: string) => changeExtra(field, text),
  })
  // MoreFields reads startsOpen only when it is mounted, so later typing does not unfold it. A
  // problem does, because the input that stops the saving would otherwise be hidden.
  return (
    <MoreFields
      filled={form.filled}
      startsOpen={form.wasFilled}
      invalid={hasProblem}
      summary="الاسم التجاري، واتساب، العنوان، الرقم الضريبي، سقف الدين…"
    >
      <FieldGroup title="التواصل">
        <TextField
          {...at('tradeName')}
          label="الاسم التجاري أو الشركة"
          hint="يُطبع على فواتيره تحت اسمه."
          placeholder="مثال: مؤسسة النور للتجارة"
          maxLength={LIMITS.tradeName}
        />
        <PhoneField {...at('phone2')} label="هاتف آخر" />
        <PhoneField {...at('whatsapp')} label="رقم واتساب" hint="إن كان غير رقم الهاتف." />
        <EmailField {...at('email')} showsProblem={hasProblem} />
      </FieldGroup>
      <FieldGroup title="العنوان">
        <TextField {...at('city')} label="المدينة" placeholder="مثال: طرابلس" maxLength={LIMITS.city} />
        <LongField
          {...at('address')}
          label="العنوان"
          placeholder="الحي، الشارع، أقرب معلم"
          maxLength={LIMITS.address}
        />
      </FieldGroup>
      <FieldGroup title="بيانات رسمية">
        <ReferenceField {...at('taxNumber')} label="الرقم الضريبي" />
        <ReferenceField {...at('commercialReg')} label="رقم السجل التجاري" />
      </FieldGroup>
      <FieldGroup title="الحساب">
        <GroupPicker {...at('group')} />
        {maySetTerms && (
          <>
            <TermsPicker {...at('paymentTermsDays')} hint="المدة المتفق عليها لسداد فواتيره الآجلة." />
            <Field label={`سقف الدين (${symbol})`} hint="اتركه فارغًا لدين بلا سقف، أو 0 للبيع نقدًا فقط.">
              <NumericInput
                placeholder="بلا سقف"
                value={fields.creditLimit}
                onChangeText={(text) => changeExtra('creditLimit', text)}
              />
            </Field>
          </>
        )}
        {opening && (
          <OpeningField
            {...opening}
            party="customer"
            hint={(side) => `ما كان ${side} قبل استخدام التطبيق.`}
          />
        )}
      </FieldGroup>
      <FieldGroup>
        <LongField {...at('note')} label="ملاحظات" hint="لك وحدك، لا تُطبع." maxLength={LIMITS.note} />
      </FieldGroup>
    </MoreFields>
  )
}

/**
 * The same value serves as the chosen option and as the typed text, and both ways of entering it
 * share one callback. Choosing the first option sets an empty group.
 */
function GroupPicker({ value, onChange }: { value: string; onChange: (group: string) => void }) {
  const customers = useCustomers()
  const lists = usePriceLists()
  const groups = useMemo(() => {
    // A list prices whoever is in the group of its name.
    const priced = lists?.filter(({ kind }) => kind === 'group').map(({ name }) => name) ?? []
    // The Set keeps the first of equal names, so a price list called like a fixed group adds no
    // second one. Fixed groups A and B with lists B and C give A, B, C. While the lists are
    // undefined, only the fixed names are passed.
    return groupSuggestions(customers, [...new Set([...CUSTOMER_GROUPS, ...priced])])
  }, [customers, lists])
  return (
    <PickOrType
      label="الفئة"
      hint="مثل تجزئة أو جملة أو شركة، لتصفية القائمة."
      options={[{ value: '', label: 'بدون فئة' }, ...groups.map((group) => ({ value: group, label: group }))]}
      value={value}
      onChoose={onChange}
      otherLabel="فئة أخرى…"
      typed={value}
      onType={onChange}
      placeholder="اكتب الفئة"
      maxLength={LIMITS.group}
    />
  )
}
