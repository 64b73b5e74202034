/*
 * Keeps what is typed for the sale of a term and works out the rest from it: plan, start, end,
 * price and automatic billing. An untouched field stays undefined or empty, and its value then
 * follows the plan or the member's next term, so switching member or plan moves it along. Saving
 * sends the sale and then replaces the form with the customer's page.
 */
import { router } from 'expo-router'

import { saveMemberSub } from '@/books/memberships/terms'
import { type MemberPlan, termEnd } from '@/core/memberships/memberships'
import { CHOOSE_MEMBER, canRenewItself } from '@/core/memberships/termSale'
import { byId } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { parseMoney } from '@/core/values/money'
import { type TenderChoice, useTender } from '@/features/parties/useTender'
import { useCapabilities } from '@/store/team/capabilities'
import { useNextTerm } from '@/store/views/memberships'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'

/** Without an id it is a new name, which becomes a customer when the term is sold. */
export type Buyer = { readonly id?: RecordId; readonly name: string }

type TermFields = TenderChoice & {
  readonly member: Buyer
  /** Of a new name. */
  readonly phone: string
  /**
   * Undefined until a plan is tapped; the plan of the member's current term is used meanwhile.
   */
  readonly planId: RecordId | undefined
  /** Absent while it follows what the member has. */
  readonly startOn: IsoDay | undefined
  /** Empty while it is the plan's. */
  readonly price: string
  readonly isPaid: boolean
  readonly cardCode: string
  /** Absent while it goes on as it was. */
  readonly autoBill: boolean | undefined
}

/** A term as it is typed, and its sale. */
export function useTermForm(plans: readonly MemberPlan[], preset: Buyer | undefined) {
  const decimals = useSetting('decimals')
  const { manageExpenses } = useCapabilities()
  // Tells one plan from several without counting. A single plan is chosen from the start, while
  // with two or more the choice stays open.
  const [only, another] = plans
  const { fields, type, isTyped, id } = useTypedFields<TermFields>(
    () => ({
      member: preset ?? { name: '' },
      phone: '',
      planId: another ? undefined : only?.id,
      startOn: undefined,
      price: '',
      isPaid: true,
      cardCode: '',
      autoBill: undefined,
    }),
    `member term ${preset?.id}`,
  )
  // The tender works on the same fields and setter, which is why TermFields includes TenderChoice.
  const tender = useTender('in', fields, type, { asksDrawer: true })
  const next = useNextTerm(fields.member.id)
  const leaveFreely = useLeaveQuestion(isTyped)
  const { isBusy, error, setError, submit } = useSubmit()

  const renewed = next?.current?.sub.planId
  // A tapped plan wins over the one being renewed. If the renewed plan is not among those passed
  // in, nothing is found and a plan has to be chosen.
  const plan = byId(plans).get(fields.planId ?? renewed ?? '')
  const mayBillItself = manageExpenses && plan !== undefined && canRenewItself(plan)
  // A member with a billing day starts with true. Switching it off stores false, which ?? keeps,
  // since it replaces only null and undefined. Without the right, or with a plan that cannot renew
  // itself, the result is false whatever was typed.
  const autoBill = mayBillItself && (fields.autoBill ?? next?.billedOn !== undefined)
  const startOn = fields.startOn ?? next?.startOn
  // A blank price means the plan's own, while a typed 0 is not blank and is parsed as a price.
  const price = fields.price.trim() ? parseMoney(fields.price, decimals) : plan?.price

  const save = () => {
    // The button is disabled without a plan, so this return needs no message. A missing name can
    // happen with the button enabled, and is reported before anything is submitted.
    if (!plan) return
    const { member, phone, isPaid, cardCode } = fields
    if (!member.name.trim()) return setError(CHOOSE_MEMBER)
    // The start goes out as typed, not as derived: undefined tells saveMemberSub that no day was
    // picked. The phone is sent only for a new name.
    return submit(async () => {
      const { customerId } = await saveMemberSub({
        id,
        customerId: member.id,
        customerName: member.name,
        customerPhone: member.id ? undefined : cleanText(phone),
        planId: plan.id,
        startOn: fields.startOn,
        price,
        paid: isPaid,
        method: tender.method,
        bankAccountId: tender.bankAccountId,
        drawerOf: tender.drawerOf,
        cardCode,
        autoBill,
      })
      // The id comes from the result, because a new name had none before the save. Replacing the
      // page keeps the finished form out of the way back.
      leaveFreely(() => router.replace({ pathname: '/customer/[id]', params: { id: customerId } }))
    })
  }

  return {
    fields,
    type,
    plan,
    next,
    startOn,
    endOn: plan && startOn ? termEnd(startOn, plan.months) : undefined,
    price,
    mayBillItself,
    autoBill,
    tender,
    isBusy,
    error,
    save,
  }
}

export type TermForm = ReturnType<typeof useTermForm>
