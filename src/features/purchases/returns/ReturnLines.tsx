/*
 * Lays out the lines of a return and the sheets that fill them. useReturnLines holds which sheet
 * is open and for which line, and its actions reach each card. Picks from the product sheet and
 * devices from the device sheet are put on the line by its key. The list itself follows only the
 * keys and the line whose sheet is open, so typing elsewhere leaves it alone.
 */
import { useRef } from 'react'
import { View } from 'react-native'

import type { SerialUnit } from '@/core/stock/serials'
import { unitStatesIn, unitsInStock } from '@/core/stock/unitStates'
import { ProductPicker } from '@/features/catalogue/picker/ProductPicker'
import { offeredAsBilled } from '@/features/purchases/editor/addingLines'
import { deviceIdsOn } from '@/features/sales/editor/addingLines'
import { UnitSheet, type UnitSheetProps } from '@/features/sales/editor/UnitSheet'
import { storedRow, useData } from '@/store/state/snapshot'
import { useSetting, useWords } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { LineStack } from '@/ui/forms/LineStack'
import { LineIcon } from '@/ui/icons/LineIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { useFormValue, useHeldForm } from './heldForm'
import { ReturnLineCard } from './ReturnLineCard'
import type { ReturnFormLine } from './returnLine'
import { useReturnLines } from './useReturnLines'

/** What goes back, the button that adds a line, and the sheet that is open for one of them. */
export function ReturnLines() {
  const { c } = useTheme()
  const words = useWords()
  const symbol = useSetting('currencySymbol')
  const { sheet, actions, focus, land, leavePicker, addDevices, closeSheet } = useReturnLines()
  const end = useRef<View>(null)
  // Read without a subscription: they serve only the product sheet, and opening that renders this
  // component afresh.
  const { decimals, supplier } = useHeldForm().get()
  // A keystroke changes no key: it reaches the card of its line, and passes this list by.
  const keys = useFormValue(({ lines }) => lines.map(({ key }) => key).join(' ')).split(' ')
  // The sheet remembers a key, not a line. If that line is gone, open is undefined and neither
  // sheet is drawn, so picks cannot land on a removed line.
  const open = useFormValue(({ lines }) => sheet && lines.find(({ key }) => key === sheet.key))

  return (
    <View>
      <LineStack>
        {keys.map((key, index) => (
          <ReturnLineCard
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
        <Button
          variant="secondary"
          icon={<LineIcon name="plus" color={c.accentFg} stroke={2.5} />}
          onPress={() => actions.add(false)}
        >
          {words.itemAnother}
        </Button>
      </View>
      {sheet?.kind === 'products' && open && (
        <ProductPicker
          initialQuery=""
          decimals={decimals}
          symbol={symbol}
          {...offeredAsBilled(supplier)}
          allowCustom={false}
          past={sheet.reached ? end.current : undefined}
          onPick={(picks) => land(open.key, picks)}
          onClose={() => leavePicker(open.key)}
        />
      )}
      {sheet?.kind === 'devices' && open && (
        <DevicesInStock line={open} onAdd={(devices) => addDevices(open.key, devices)} onClose={closeSheet} />
      )}
    </View>
  )
}

/** Those that are on no line yet, and first what this supplier has brought. */
function DevicesInStock({
  line,
  ...answers
}: Pick<UnitSheetProps, 'onAdd' | 'onClose'> & { line: ReturnFormLine }) {
  // Lines and supplier are read when the sheet renders.
  const { lines, supplier } = useHeldForm().get()
  const taken = deviceIdsOn(lines)
  // The states of units are worked out only when both the units and the invoices are loaded. Until
  // then units stays undefined, which is different from an empty list of devices.
  const states = useData((books) => books.serialUnits && books.invoices && unitStatesIn(books))
  const free = states && unitsInStock(line.productId ?? '', states).filter(({ id }) => !taken.has(id))
  // Follows a device to the purchase that brought it and compares suppliers. While no supplier is
  // chosen, no device is put first.
  const isHis = ({ purchaseId = '' }: SerialUnit) =>
    supplier !== undefined && storedRow('purchases', purchaseId)?.supplierId === supplier.id
  // True counts as 1, so this supplier's devices move to the front. The sort is stable, which
  // keeps the order within both groups, and it works in place on the new array that filter made.
  const units = free?.sort((a, b) => Number(isHis(b)) - Number(isHis(a)))
  return <UnitSheet product={line} productId={line.productId} units={units} {...answers} />
}
