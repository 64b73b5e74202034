/*
 * Draws the ways an order can leave as one segmented control, and passes a choice on to chooseWay.
 * The selection is not stored here but derived on each drawing from the cart, with the way kept in
 * the till standing in while the cart has no channel. The reference number is written straight
 * into the cart as it is typed.
 */
import { StyleSheet, View } from 'react-native'

import { changePosCart, usePosCart } from '@/store/till/carts'
import { Segmented } from '@/ui/controls/Segmented'
import { Input } from '@/ui/forms/Input'
import { chooseWay, type OrderWay, type useOrderWays } from './orders'
import { useTill, useTillState } from './till'

const LONGEST_REFERENCE = 40

/** Asks how the order leaves; of a delivery app's order also for the number that the app gave it. */
export function OrderHead({ ways }: { ways: ReturnType<typeof useOrderWays> }) {
  const { till } = useTill()
  const [{ channel, app, appRef = '' }] = usePosCart()
  // An empty bill goes as its first goods will.
  const next = useTillState(({ way }) => way?.channel)
  // A way with an app is known by the app, so that two apps on the same channel keep different
  // keys.
  const keyOf = (way: OrderWay) => way.app ?? way.channel
  const [first] = ways
  // An empty cart with 'dinein' kept in the till selects 'dinein'. If nothing matches, the first
  // way is shown as chosen, and with no ways at all the control gets an empty value.
  const chosen = ways.find((way) => way.channel === (channel ?? next) && way.app === app) ?? first
  return (
    <View style={styles.head}>
      <Segmented
        options={ways.map((way) => ({ value: keyOf(way), label: way.label }))}
        value={chosen ? keyOf(chosen) : ''}
        onChange={(key) => {
          const way = ways.find((other) => keyOf(other) === key)
          if (way) chooseWay(till, way)
        }}
      />
      {app && (
        <Input
          flow={false}
          aria-label="رقم الطلب في التطبيق"
          placeholder="رقم الطلب في التطبيق"
          maxLength={LONGEST_REFERENCE}
          value={appRef}
          onChangeText={(text) => changePosCart((cart) => ({ ...cart, appRef: text }))}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({ head: { gap: 8 } })
