/*
 * Shows the serial units on offer and collects a choice of them until the seller presses the add
 * button. Taps and camera scans feed the same set of ids, which is matched with `units` to give
 * the chosen devices. The search text narrows only the rows shown, so a device chosen earlier
 * stays chosen when it is filtered out. Adding turns the chosen units into references for the
 * owner.
 */
import { useState } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'
import type { Product } from '@/core/catalogue/product'
import { byId, perList, type Rows, toggled } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import {
  type SerialUnit,
  type SoldUnitRef,
  searchUnits,
  soldUnitOf,
  unitByScan,
  unitNumbers,
} from '@/core/stock/serials'
import { compareNumberedNames, compareText } from '@/core/values/arabicText'
import { formatDayShort } from '@/core/values/days'
import { WithoutNumbers } from '@/features/repairs/devices/WithoutNumbers'
import { Button } from '@/ui/controls/Button'
import { ResultRow, SearchResults, SearchSheet } from '@/ui/pickers/SearchSheet'
import { SelectMark } from '@/ui/rows/SelectMark'
import { CameraScan, type ScanOutcome } from '@/ui/scanner/CameraScan'
import { CameraButton } from '@/ui/scanner/ScanButton'
import { scanFeedback } from '@/ui/scanner/scanFeedback'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'

export type UnitSheetProps = {
  product: Pick<Product, 'name'>
  productId: RecordId | undefined
  /** Those on offer. */
  units: Rows<SerialUnit>
  /** In the order in which they were chosen. The owner closes the sheet. */
  onAdd: (units: readonly SoldUnitRef[]) => void
  onClose: () => void
}

/** The numbers of SIM cards are so long that the last figures make no difference to their value. */
const inOrderOfNumbers = perList((units: readonly SerialUnit[]) =>
  [...units].sort(({ serial: a }, { serial: b }) => compareNumberedNames(a, b) || compareText(a, b)),
)

/** The sheet in which the seller chooses which devices a line sells. */
export function UnitSheet({ product, productId, units, onAdd, onClose }: UnitSheetProps) {
  const [text, setText] = useState('')
  // A JavaScript set keeps the order of insertion, and `onAdd` relies on that for the order of
  // choice.
  const [chosenIds, setChosenIds] = useState<ReadonlySet<RecordId>>(new Set())
  const [isScanning, setScanning] = useState(false)
  // An id that no longer matches a unit drops out here, so the count on the button agrees with the
  // devices handed over.
  const chosen = [...chosenIds].flatMap((id) => byId(units).get(id) ?? [])
  // While `units` is undefined there are no rows at all, which differs from an empty result:
  // `isNoneFound` below is true only for an empty array.
  const shown = units && searchUnits(text, inOrderOfNumbers(units), () => product.name)

  const scan = (code: string): ScanOutcome => {
    // The lookup covers `units` and not the rows shown, so text in the search field does not hide
    // a device from the camera.
    const unit = unitByScan(code, units)
    scanFeedback(unit ? 'ok' : 'miss', true)
    if (!unit) return undefined
    // A scan adds and does not toggle, so a code read twice leaves its device chosen. The updater
    // builds on the latest set, so quick scans in a row do not overwrite each other.
    setChosenIds((before) => new Set(before).add(unit.id))
    // The returned numbers tell the camera view that the code was found; undefined stands for a
    // miss.
    return unitNumbers(unit)
  }

  const toggle = (id: RecordId) => {
    setChosenIds(toggled(chosenIds, id))
    // With text in the field the keyboard stays up for further typing; with none it is put away
    // and leaves more room for the rows.
    if (!text) Keyboard.dismiss()
  }

  return (
    <SearchSheet
      title="اختر الجهاز"
      subtitle={product.name}
      placeholder="ابحث بالرقم"
      autoFocus={false}
      autoCapitalize="characters"
      text={text}
      onChangeText={setText}
      onSubmit={() => Keyboard.dismiss()}
      isTyped={chosen.length > 0}
      onClose={onClose}
      end={
        <CameraButton
          inField
          onPress={() => {
            Keyboard.dismiss()
            setScanning(true)
          }}
        />
      }
    >
      {isScanning && (
        <CameraScan
          withSound
          title="امسح الرقم بالكاميرا"
          sub="وجّه الكاميرا إلى رقم IMEI أو الرقم التسلسلي على العلبة. كل جهاز يُمسح يُختار."
          doneLabel="تم"
          missing="لا يوجد جهاز في المخزون بهذا الرقم"
          hit="اختير"
          onCode={scan}
          onClose={() => setScanning(false)}
        />
      )}
      <SearchResults
        rows={shown}
        empty={
          units?.length
            ? 'لا يوجد جهاز بهذا الرقم بين أجهزة المخزون.'
            : 'لا توجد أجهزة في المخزون من هذا الصنف.'
        }
        last={<WithoutNumbers productId={productId} isNoneFound={shown?.length === 0} />}
      >
        {(unit) => <UnitRow unit={unit} isChosen={chosenIds.has(unit.id)} onPress={() => toggle(unit.id)} />}
      </SearchResults>
      <Button disabled={chosen.length === 0} onPress={() => onAdd(chosen.map(soldUnitOf))} style={styles.add}>
        {`أضف (${chosen.length})`}
      </Button>
    </SearchSheet>
  )
}

function UnitRow({ unit, isChosen, onPress }: { unit: SerialUnit; isChosen: boolean; onPress: () => void }) {
  const { c } = useTheme()
  return (
    <ResultRow label={unitNumbers(unit)} checked={isChosen} onPress={onPress}>
      <SelectMark on={isChosen} />
      <View style={styles.numbers}>
        <Num bold>{unit.serial}</Num>
        {unit.serial2 ? (
          <Num size={12} tone={c.inkSoft}>
            {unit.serial2}
          </Num>
        ) : null}
        {unit.note ? (
          <Muted size={12} numberOfLines={1}>
            {unit.note}
          </Muted>
        ) : null}
      </View>
      <Muted size={12}>{formatDayShort(unit.receivedOn)}</Muted>
    </ResultRow>
  )
}

const styles = StyleSheet.create({
  numbers: { flex: 1, gap: 2 },
  add: { marginHorizontal: 16, marginTop: 10 },
})
