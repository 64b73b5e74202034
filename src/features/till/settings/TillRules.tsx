/** What holds for the till on every device of the business. */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { saveSettings } from '@/books/frame/settings'
import { type ApprovalLimits, approvalLimits } from '@/core/till/approvals'
import { isolate } from '@/core/values/arabicText'
import { formatMoneyWithSymbol, parseMoney, toDecimalString } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { useNumberText } from '@/features/settings/useNumberText'
import { useApprovers } from '@/store/team/approvers'
import { getCapabilities } from '@/store/team/capabilities'
import { useSetting, useWords } from '@/store/views/settings'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { refusalText } from '@/ui/notices/refusals'
import { Group, Section } from '@/ui/settings/Group'
import { inlineFieldStyle, Row, Toggle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'

/**
 * The names under which the limits are stored in `pos`; `IN_FORCE` leads from them to the names
 * that `approvalLimits` uses.
 */
type LimitKey = 'voidApprovalOver' | 'discountApprovalPct' | 'priceCutApprovalPct' | 'shortfallApprovalOver'

/**
 * Also the order of the rows on the screen. `money` decides how a row reads, writes, rounds and
 * labels its number.
 */
const LIMITS = [
  { limitKey: 'voidApprovalOver', money: true, label: 'إلغاء بيع أو ردّ مال فوق' },
  { limitKey: 'discountApprovalPct', money: false, label: 'خصم على الفاتورة فوق' },
  { limitKey: 'priceCutApprovalPct', money: false, label: 'بيع صنف تحت سعره بأكثر من' },
  { limitKey: 'shortfallApprovalOver', money: true, label: 'عجز في الدرج عند الإقفال فوق' },
] as const

/**
 * `satisfies` makes the compiler demand an entry for each `LimitKey` and a real field of
 * `ApprovalLimits` behind it, so a new limit cannot be left out here.
 */
const IN_FORCE = {
  voidApprovalOver: 'voidOver',
  discountApprovalPct: 'discountPct',
  priceCutApprovalPct: 'priceCutPct',
  shortfallApprovalOver: 'shortfallOver',
} as const satisfies Record<LimitKey, keyof ApprovalLimits>

/**
 * What holds with nothing stored, worked out once. The rows use it for their hints alone, not for
 * the value in the field.
 */
const DEFAULTS = approvalLimits({})

export function TillRules() {
  const rules = useSetting('pos')
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const { owner } = useWords()
  // Changes only the explanation under the limits. They can be set before anybody has a PIN.
  const hasApprover = useApprovers().length > 0
  const [refusal, setRefusal] = useState<string>()
  // Fills in the defaults for limits not stored, so a row shows what really applies. A stored 0 is
  // kept as such and shows as an empty field.
  const limits = approvalLimits({ pos: rules })

  // Takes only the fields that changed. Two limits typed shortly after one another are saved
  // separately, and sending all of them from this render could put an old value back over the
  // other.
  async function save(pos: Partial<Record<LimitKey, number>> & { readonly requireShift?: boolean }) {
    // A limit is saved a moment after it was typed, and his right may have been taken away since.
    if (!getCapabilities().manageSettings) return
    try {
      await saveSettings({ pos })
      // A refusal stays on the screen until a later save succeeds.
      setRefusal(undefined)
    } catch (error) {
      setRefusal(refusalText(error))
    }
  }

  return (
    <>
      <Section>على كل الأجهزة</Section>
      <Group>
        <Toggle
          label="لا بيع بدون وردية"
          hint="من يبيع في نقطة البيع يفتح وردية أولًا، فيدخل كل بيع نقدي في درج يُعدّ عند الإقفال."
          value={rules?.requireShift ?? false}
          onChange={(requireShift) => save({ requireShift })}
        />
      </Group>
      <Section>حدود الموافقة</Section>
      <Group>
        {LIMITS.map((row, at) => (
          <LimitRow
            key={row.limitKey}
            {...row}
            limits={limits}
            decimals={decimals}
            symbol={symbol}
            divided={at > 0}
            onSave={(key, value) => save({ [key]: value })}
          />
        ))}
      </Group>
      <Muted size={12} style={styles.note}>
        {hasApprover
          ? `فوق هذه الحدود يكتب مدير رمزه على شاشة البائع. لا يُسأل ${owner} والشريك والمدير عن رمز. الحقل الفارغ يعني بدون حدّ.`
          : `لا يُطلب رمز حتى يضع ${owner} أو شريك أو مدير رمز موافقته. الحقل الفارغ يعني بدون حدّ.`}
      </Muted>
      <RefusalNote text={refusal} />
    </>
  )
}

type LimitRowProps = {
  label: string
  limitKey: LimitKey
  limits: ApprovalLimits
  /** An amount; otherwise a percentage. */
  money: boolean
  decimals: number
  symbol: string
  divided: boolean
  onSave: (key: LimitKey, value: number) => void
}

/** An empty field switches the approval off. */
export function LimitRow(props: LimitRowProps) {
  const { label, limitKey, limits, money, decimals, symbol, divided, onSave } = props
  // Both the text the field starts from and the value that a typed number is compared with before
  // saving.
  const inForce = limits[IN_FORCE[limitKey]]
  const usual = DEFAULTS[IN_FORCE[limitKey]]
  const field = useNumberText(inForce, {
    read: (text) => (money ? parseMoney(text, decimals) : parseQty(text)),
    // Gives an amount in the currency's decimals, so 50_500 with three decimals reads 50.5.
    write(value) {
      // Zero means no limit and is shown as an empty field with its placeholder. Written as a
      // negation, the test catches NaN as well.
      if (!(value > 0)) return ''
      return money ? toDecimalString(value, decimals) : String(value)
    },
    save(typed) {
      // Amounts are only kept from going below zero; percentages are also rounded and capped.
      const value = money ? Math.max(0, typed) : percentageOf(typed)
      // Compares after rounding, so typing 12.34 while 12.3 is in force saves nothing. Nor does
      // typing the default while nothing is stored, which leaves the limit unset.
      if (value !== inForce) onSave(limitKey, value)
    },
  })
  return (
    <Row
      label={label}
      hint={`الافتراضي ${money ? formatMoneyWithSymbol(usual, decimals, symbol) : isolate(`${usual}%`)}`}
      unit={money ? symbol : '%'}
      divided={divided}
    >
      <NumericInput {...field} placeholder="بدون" style={inlineFieldStyle} />
    </Row>
  )
}

/** With one decimal, from 0 to 100. */
function percentageOf(typed: number): number {
  // Rounds before it clamps: 12.34 becomes 123.4, then 123, then 12.3. 150 ends at 100, and a
  // negative number at 0, which switches the approval off.
  return Math.min(100, Math.max(0, roundHalfUp(typed * 10) / 10))
}

const styles = StyleSheet.create({ note: { marginTop: 8 } })
