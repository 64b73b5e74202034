import { useRef } from 'react'
import { View } from 'react-native'

import { ProductPicker } from '@/features/catalogue/picker/ProductPicker'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import { AddItemBar, tellTyped } from '@/features/catalogue/picker/ScanItems'
import { useSetting } from '@/store/views/settings'
import { LineStack } from '@/ui/forms/LineStack'
import { offeredAsBilled } from './addingLines'
import { useFormValue, useHeldForm } from './heldForm'
import { LineCard } from './LineCard'
import { useLineEditing } from './useLineEditing'

/** What was bought, the button that adds a line, and the product picker of the line that it is open for. */
export function Lines() {
  const symbol = useSetting('currencySymbol')
  const { picker, actions, focus, land, leavePicker, takeCode } = useLineEditing()
  const end = useRef<View>(null)
  const { homeDecimals, supplier } = useHeldForm().get()
  // A keystroke changes no key: it reaches the card of its line, and passes this list by.
  const keys = useFormValue(({ lines }) => lines.map(({ key }) => key).join(' ')).split(' ')
  const open = useFormValue(({ lines }) => picker && lines.find(({ key }) => key === picker.key))

  return (
    <View>
      <LineStack>
        {keys.map((key, index) => (
          <LineCard
            key={key}
            lineKey={key}
            isLast={index === keys.length - 1}
            isRemovable={keys.length > 1}
            actions={actions}
            focus={focus}
          />
        ))}
      </LineStack>
      <View ref={end} collapsable={false}>
        <AddItemBar onAdd={actions.add} takeCode={takeCode} withSound />
      </View>
      {picker && open && (
        <ProductPicker
          initialQuery={open.productId ? '' : open.name}
          decimals={homeDecimals}
          symbol={symbol}
          {...offeredAsBilled(supplier)}
          // A code adds to the bill. On a filled line the user means to replace its product.
          onCode={isBlankLine(open) ? (text) => tellTyped(takeCode(text), true) : undefined}
          past={picker.reached ? end.current : undefined}
          onPick={(picks) => land(open.key, picks)}
          onClose={() => leavePicker(open.key)}
        />
      )}
    </View>
  )
}
