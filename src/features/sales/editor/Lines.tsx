import { useRef } from 'react'
import { Platform, View } from 'react-native'

import { unitStatesIn, unitsInStock } from '@/core/stock/unitStates'
import { ProductPicker } from '@/features/catalogue/picker/ProductPicker'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import { AddItemBar, tellTyped } from '@/features/catalogue/picker/ScanItems'
import { useData } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { usePosPrefs } from '@/store/till/prefs'
import { useSetting } from '@/store/views/settings'
import { LineStack } from '@/ui/forms/LineStack'
import { deviceIdsOn } from './addingLines'
import type { EditLine } from './editLine'
import { useFormValue, useHeldForm } from './heldForm'
import { LineCard } from './LineCard'
import { UnitSheet, type UnitSheetProps } from './UnitSheet'
import { useLineEditing } from './useLineEditing'

/** The lines of the form, the button that adds one, and the sheet that is open for one of them. */
export function Lines() {
  const symbol = useSetting('currencySymbol')
  const { changePrices } = useCapabilities()
  const editing = useLineEditing()
  const { sheet, actions, takeCode } = editing
  const withSound = usePosPrefs()[0].sound !== false
  const end = useRef<View>(null)
  const { decimals } = useHeldForm().get()
  // A keystroke changes no key: it reaches the card of its line, and passes this list by.
  const keys = useFormValue(({ lines }) => lines.map(({ key }) => key).join(' ')).split(' ')
  const open = useFormValue(({ lines }) => sheet && lines.find(({ key }) => key === sheet.key))

  return (
    <View style={STACKED}>
      <LineStack>
        {keys.map((key, index) => (
          <LineCard
            key={key}
            lineKey={key}
            isLast={index === keys.length - 1}
            isRemovable={keys.length > 1}
            mayChangePrice={changePrices}
            sellsDevices={editing.sellsDevices}
            actions={actions}
            focus={editing.focus}
          />
        ))}
      </LineStack>
      <View ref={end} collapsable={false}>
        <AddItemBar onAdd={() => actions.add(false)} takeCode={takeCode} withSound={withSound} />
      </View>

      {sheet?.kind === 'products' && open && (
        <ProductPicker
          initialQuery={open.productId ? '' : open.name}
          decimals={decimals}
          symbol={symbol}
          priceOf={editing.listPrice}
          // An item outside the catalogue has no price but the one that is typed for it.
          allowCustom={changePrices}
          // A code adds to the sale. On a filled line the user means to replace its product.
          onCode={isBlankLine(open) ? (text) => tellTyped(takeCode(text), withSound) : undefined}
          past={sheet.reached ? end.current : undefined}
          onPick={(picks) => editing.land(open.key, picks)}
          onClose={() => editing.leavePicker(open.key)}
        />
      )}
      {sheet?.kind === 'devices' && open && (
        <DevicesOnOffer
          line={open}
          onAdd={(devices) => editing.addDevices(open.key, devices)}
          onClose={editing.closeSheet}
        />
      )}
    </View>
  )
}

/** The product's devices that are in stock and on no line yet. Those of the document being changed count as in stock. */
function DevicesOnOffer({
  line,
  ...answers
}: Pick<UnitSheetProps, 'onAdd' | 'onClose'> & { line: EditLine }) {
  const { id, lines } = useHeldForm().get()
  const states = useData((books) => books.serialUnits && books.invoices && unitStatesIn(books, id))
  const taken = deviceIdsOn(lines)
  const units = states && unitsInStock(line.productId ?? '', states).filter((unit) => !taken.has(unit.id))
  return <UnitSheet product={line} productId={line.productId} units={units} {...answers} />
}

/** A browser lays out every child of a flex column again when one of them changes. Of a block, only that one. */
const STACKED = Platform.select<object>({ web: { display: 'block' } })
