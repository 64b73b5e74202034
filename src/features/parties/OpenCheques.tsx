import { router } from 'expo-router'
import { View } from 'react-native'

import { CHEQUE_KIND_LABEL, CHEQUE_STATUS_LABEL, type ChequeKind, isOpenCheque } from '@/core/money/cheques'
import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { useCheques } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { Hint } from '@/ui/forms/Hint'
import { TextLink } from '@/ui/forms/TextLink'
import { useTheme } from '@/ui/theme/ThemeProvider'

type OpenChequesProps = { kind: ChequeKind; partyId: RecordId }

const useOpenCheques = ({ kind, partyId }: OpenChequesProps) =>
  useCheques()?.filter((cheque) => cheque.kind === kind && cheque.partyId === partyId && isOpenCheque(cheque))

/** A cheque lowers no debt before it is cleared. Without a word of it, the same money would be asked for twice. */
export function OpenCheques({ kind, partyId }: OpenChequesProps) {
  const written = useMoneyText()
  const open = useOpenCheques({ kind, partyId })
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

type SameChequeHintProps = OpenChequesProps & { method: string; amount: MoneyAmount }

/** A payment that is typed by hand leaves its cheque open, and clearing that later would count the money again. */
export function SameChequeHint({ method, amount, ...party }: SameChequeHintProps) {
  const { c } = useTheme()
  const written = useMoneyText()
  const isOpen = useOpenCheques(party)?.some((cheque) => cheque.amount === amount)
  if (method !== 'cheque' || !isOpen) return null
  const cheque = `${CHEQUE_KIND_LABEL[party.kind]} ${CHEQUE_STATUS_LABEL.pending}`
  return (
    <Hint tone={c.warn}>
      {`في سجلّك ${cheque} بـ ${written(amount)}. إن كان هو هذه الدفعة فاضغط «صُرف» عليه في «الصكوك» بدلها.`}
    </Hint>
  )
}
