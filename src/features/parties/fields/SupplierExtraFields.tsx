/*
 * Draws the optional part of a supplier's form as titled groups inside one `MoreFields` block. It
 * holds no state of its own: values, change handler, problem flag and counts come in through
 * `form`, and each input is tied to one key of it. What is typed goes back through `changeExtra`
 * and returns as a new value on the next render. The currency and the opening balance are drawn
 * under conditions.
 */
import { CURRENCIES, isHome } from '@/core/money/currencies'
import type { SupplierExtras } from '@/core/parties/partyForms'
import { LIMITS } from '@/core/sales/formChoices'
import { useShopBuysForeign } from '@/store/views/parties'
import { Picker } from '@/ui/pickers/Picker'
import { FieldGroup, MoreFields } from './MoreFields'
import { OpeningField } from './OpeningField'
import { EmailField, LongField, PhoneField, ReferenceField, TermsPicker, TextField } from './partyInputs'
import type { ExtraForm } from './usePartyFields'

/**
 * The home currency gets the same value that the test on `fields.currency` below takes for no
 * foreign choice, so the two must change together.
 */
const CURRENCY_OPTIONS = CURRENCIES.map(({ code, name }) => ({
  value: isHome(code) ? '' : code,
  label: name,
}))

/** All that may be known of a supplier besides his name and phone. */
export function SupplierExtraFields({ form }: { form: ExtraForm<SupplierExtras> }) {
  const { fields, changeExtra, hasProblem, opening } = form
  // One half of the picker's condition. A supplier who already has a foreign currency keeps the
  // picker even if this is false, so his choice stays visible and can be changed.
  const buysForeign = useShopBuysForeign()
  // Binds value and handler to the same key, so an input cannot show one field and write another.
  // A key that is not in `SupplierExtras` does not compile.
  const at = (field: keyof SupplierExtras) => ({
    value: fields[field],
    onChange: (text: string) => changeExtra(field, text),
  })
  // `wasFilled` looks at the form as it was opened and `filled` at what is typed now, so typing
  // alone does not change how the block starts.
  return (
    <MoreFields
      filled={form.filled}
      startsOpen={form.wasFilled}
      invalid={hasProblem}
      summary="المندوب، واتساب، العنوان، الرقم الضريبي، الحساب المصرفي…"
    >
      <FieldGroup title="التواصل">
        <TextField {...at('contactName')} label="اسم المسؤول أو المندوب" maxLength={LIMITS.name} />
        <PhoneField {...at('phone2')} label="هاتف آخر" />
        <PhoneField {...at('whatsapp')} label="رقم واتساب" hint="إن كان غير رقم الهاتف." />
        <EmailField {...at('email')} showsProblem={hasProblem} />
      </FieldGroup>
      <FieldGroup title="العنوان">
        <TextField
          {...at('country')}
          label="البلد"
          hint="اتركه فارغًا إن كان في ليبيا."
          placeholder="مثال: تركيا"
          maxLength={LIMITS.city}
        />
        <TextField {...at('city')} label="المدينة" maxLength={LIMITS.city} />
        <LongField {...at('address')} label="العنوان" maxLength={LIMITS.address} />
      </FieldGroup>
      <FieldGroup title="بيانات رسمية">
        <ReferenceField {...at('taxNumber')} label="الرقم الضريبي" />
        <ReferenceField {...at('commercialReg')} label="رقم السجل التجاري" />
      </FieldGroup>
      <FieldGroup title="الدفع">
        {(buysForeign || fields.currency !== '') && (
          <Picker
            {...at('currency')}
            label="العملة المعتادة"
            hint="تُقترح في فاتورة الشراء الجديدة منه."
            options={CURRENCY_OPTIONS}
          />
        )}
        <TermsPicker {...at('paymentTermsDays')} hint="المدة المتفق عليها لسداد فواتيره." />
        <LongField
          {...at('bankDetails')}
          label="الحساب المصرفي"
          placeholder="اسم المصرف، رقم الحساب أو IBAN"
          maxLength={LIMITS.bankDetails}
        />
        {opening && (
          <OpeningField
            {...opening}
            party="supplier"
            hint={(side) => `ما ${side} قبل استخدام التطبيق، بالدينار.`}
          />
        )}
      </FieldGroup>
      <FieldGroup>
        <LongField {...at('note')} label="ملاحظات" maxLength={LIMITS.note} />
      </FieldGroup>
    </MoreFields>
  )
}
