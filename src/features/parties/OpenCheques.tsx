import { router } from 'expo-router'
import { View } from 'react-native'

import { CHEQUE_KIND_LABEL, CHEQUE_STATUS_LABEL, type ChequeKind, isOpenCheque } from '@/core/money/cheques'
import type { RecordId } from '@/core/records/record'
import { useCheques } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { TextLink } from '@/ui/forms/TextLink'

/** A cheque lowers no debt before it is cleared. Without a word of it, the same money would be asked for twice. */
export function OpenCheques({ kind, partyId }: { kind: ChequeKind; partyId: RecordId }) {
  const written = useMoneyText()
  const open = useCheques()?.filter(
    (cheque) => cheque.kind === kind && cheque.partyId === partyId && isOpenCheque(cheque),
  )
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
