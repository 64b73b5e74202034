import { router } from 'expo-router'
import { View } from 'react-native'

import { CHEQUE_KIND_LABEL, CHEQUE_STATUS_LABEL, type ChequeKind } from '@/core/money/cheques'
import { mayBeSameCheque } from '@/core/parties/chequeDuplicates'
import type { RecordId } from '@/core/records/record'
import { dayAndMonth, isoDay } from '@/core/values/days'
import { type MoneyAmount, toDecimalString } from '@/core/values/money'
import { useCapabilities } from '@/store/team/capabilities'
import { useTakenForCheque } from '@/store/views/duplicates'
import { useOpenCheques } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { Hint } from '@/ui/forms/Hint'
import { TextLink } from '@/ui/forms/TextLink'
import { useTheme } from '@/ui/theme/ThemeProvider'

type OpenChequesProps = { kind: ChequeKind; partyId: RecordId | undefined }

/** A cheque lowers no debt before it is cleared. Without a word of it, the same money would be asked for twice. */
export function OpenCheques({ kind, partyId }: OpenChequesProps) {
  const written = useMoneyText()
  const open = useOpenCheques(kind, partyId)
  if (!open?.length) return null
  return (
    <View>
      {open.map(({ id, status, amount }) => (
        <TextLink
          key={id}
          label={`${CHEQUE_KIND_LABEL[kind]} ${CHEQUE_STATUS_LABEL[status]}: ${written(amount)}`}
          onPress={() => router.push('/cheques')}
        />
      ))}
    </View>
  )
}

/** Of money that is typed by hand: its cheque would stay open, and clearing that later would count the money again. */
export function useSameChequeWarning(party: OpenChequesProps) {
  const written = useMoneyText()
  const open = useOpenCheques(party.kind, party.partyId)
  return (method: string, amount: MoneyAmount): string | undefined => {
    const money = { partyId: party.partyId, method, amount, date: isoDay() }
    if (!open?.some((cheque) => mayBeSameCheque(cheque, money))) return undefined
    const cheque = `${CHEQUE_KIND_LABEL[party.kind]} ${CHEQUE_STATUS_LABEL.pending}`
    return `في سجلّك ${cheque} بـ ${written(amount)}. إن كان هو هذه الدفعة فاضغط «صُرف» عليه في «الصكوك» بدلها.`
  }
}

type ChequeHintProps = OpenChequesProps & { method: string; amount: MoneyAmount }

/** A payment by cheque counts at once, as if the bank had paid it out. */
export function ChequeHint({ method, amount, ...party }: ChequeHintProps) {
  const { c } = useTheme()
  const { closeAccounts } = useCapabilities()
  const decimals = useSetting('decimals')
  const warning = useSameChequeWarning(party)(method, amount)
  if (warning) return <Hint tone={c.warn}>{warning}</Hint>
  if (method !== 'cheque' || amount <= 0 || !party.partyId) return null
  const begin = () =>
    router.push({ pathname: '/cheques', params: { ...party, amount: toDecimalString(amount, decimals) } })
  return (
    <View>
      <Hint>إن كان الصك ليوم لاحق فسجّله في «الصكوك» بدل هذه الدفعة، فيُحسب حين يُصرف.</Hint>
      {closeAccounts && <TextLink label="سجّل الصك" onPress={begin} />}
    </View>
  )
}

/** The same from the side of the cheque: its money was taken by hand, and it would count again, or stay once it is returned. */
export function TakenAlreadyHint({ cheque }: { cheque: Parameters<typeof useTakenForCheque>[0] }) {
  const { c } = useTheme()
  const written = useMoneyText()
  const { kind, partyId, amount, date } = cheque
  const taken = useTakenForCheque({ kind, partyId, amount, date })
  if (!taken) return null
  return (
    <Hint tone={c.warn}>
      {`على حسابه دفعة بصك قدرها ${written(amount)} بتاريخ ${dayAndMonth(taken.date)}. إن كانت هي هذا الصك فاحذفها، فهو يُحسب حين يُصرف.`}
    </Hint>
  )
}
