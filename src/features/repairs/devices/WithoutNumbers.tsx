import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { shelfRoom } from '@/core/stock/unitStates'
import { useMayManageCatalogue } from '@/features/catalogue/useMayManageCatalogue'
import { useProduct } from '@/store/views/lists'
import { useUnitStates } from '@/store/views/serialUnits'
import { Button } from '@/ui/controls/Button'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { RegisterForm } from './RegisterForm'

type MissingNumbersProps = {
  /** How many pieces in stock have none. */
  missing: number
  /** Absent for whoever may not register devices. */
  onRegister: (() => void) | undefined
}

export function MissingNumbers({ missing, onRegister }: MissingNumbersProps) {
  const { c } = useTheme()
  return (
    <>
      <Text size={13} tone={c.warn}>{`أجهزة دون أرقام: في المخزون ${missing} دون أرقام`}</Text>
      {onRegister && (
        <Button variant="secondary" onPress={onRegister}>
          سجّل أرقامها
        </Button>
      )}
    </>
  )
}

type WithoutNumbersProps = {
  productId: RecordId | undefined
  /** None was found, so he is told where new ones come from. */
  isNoneFound?: boolean
}

/** Where a product's devices are looked for: those that can't be among them yet, and the way to number them. */
export function WithoutNumbers({ productId, isNoneFound }: WithoutNumbersProps) {
  const { c } = useTheme()
  const product = useProduct(productId)
  const states = useUnitStates()
  const missing = product?.serialized && product.trackStock && states ? shelfRoom(product, states) : 0
  const mayRegister = useMayManageCatalogue()
  const [isRegistering, setRegistering] = useState(false)
  return (
    <>
      {missing > 0 && (
        <View style={styles.offer}>
          <MissingNumbers
            missing={missing}
            onRegister={mayRegister ? () => setRegistering(true) : undefined}
          />
        </View>
      )}
      {missing === 0 && isNoneFound && (
        <Text size={13} align="center" tone={c.inkSoft} style={styles.offer}>
          الأجهزة الجديدة تُستلم بفاتورة شراء.
        </Text>
      )}
      {isRegistering && product && states && (
        <RegisterForm
          products={[product]}
          states={states}
          start={product.id}
          onDone={() => setRegistering(false)}
        />
      )}
    </>
  )
}

const styles = StyleSheet.create({ offer: { gap: 8, paddingHorizontal: 14, paddingVertical: 12 } })
