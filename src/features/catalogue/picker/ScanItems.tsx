/** Adding items to a document with the camera, one after the other. */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { productsOfCode } from '@/core/catalogue/packs'
import { parseScan } from '@/core/till/resolveScan'
import { newProductHref, scanMiss } from '@/core/till/scanMiss'
import { showAlert } from '@/platform/device/alerts'
import { getCapabilities } from '@/store/team/capabilities'
import { useProducts } from '@/store/views/lists'
import { useWords } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { LineIcon } from '@/ui/icons/LineIcon'
import { CameraScan, type ScanOutcome } from '@/ui/scanner/CameraScan'
import { CameraButton } from '@/ui/scanner/ScanButton'
import { scanFeedback } from '@/ui/scanner/scanFeedback'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** What became of a code that names something: the name of what was taken, or why it was not. */
export type TakenCode = { readonly name: string } | { readonly refusal: string }

/** Puts what the code names on the document. Nothing for a code that names nothing. */
export type TakeCode = (text: string) => TakenCode | undefined

/**
 * Tells of a code that came through a text field, as those of a hardware reader do. False for one that names
 * nothing: it may be the name of an item.
 */
export function tellTyped(taken: TakenCode | undefined, withSound: boolean): boolean {
  if (!taken) return false
  scanFeedback('name' in taken ? 'ok' : 'miss', withSound)
  if ('refusal' in taken) showAlert({ title: taken.refusal })
  return true
}

type AddItemBarProps = { onAdd: () => void; takeCode: TakeCode; withSound: boolean }

/** Under the lines of a document: adds one by hand, or many with the camera. */
export function AddItemBar({ onAdd, ...scanning }: AddItemBarProps) {
  const { c } = useTheme()
  const words = useWords()
  const [isScanning, setScanning] = useState(false)
  return (
    <View style={styles.bar}>
      <Button
        variant="secondary"
        icon={<LineIcon name="plus" color={c.accentFg} stroke={2.5} />}
        onPress={onAdd}
        style={styles.add}
      >
        {words.itemAnother}
      </Button>
      <CameraButton onPress={() => setScanning(true)} />
      {isScanning && <ItemScanner {...scanning} onClose={() => setScanning(false)} />}
    </View>
  )
}

type ItemScannerProps = Omit<AddItemBarProps, 'onAdd'> & { onClose: () => void }

function ItemScanner({ takeCode, withSound, onClose }: ItemScannerProps) {
  const catalog = useProducts()

  function receive(text: string): ScanOutcome {
    const { query } = parseScan(text)
    const isShared = productsOfCode(catalog, query).length > 1
    const taken = isShared ? { refusal: 'أكثر من صنف بهذا الرقم. اختره بالاسم.' } : takeCode(text)
    const isHit = taken !== undefined && 'name' in taken
    scanFeedback(isHit ? 'ok' : 'miss', withSound)
    if (taken) return isHit ? taken.name : { miss: taken.refusal }
    const canAdd = getCapabilities().manageCatalogue
    const { title, offerAdd } = scanMiss(query, { canAdd })
    return { miss: title, canAdd: offerAdd }
  }

  return (
    <CameraScan
      withSound={withSound}
      onCode={receive}
      // The document waits underneath, and the camera with it.
      addNew={(code) => router.push(newProductHref(code))}
      onClose={onClose}
    />
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  add: { flex: 1 },
})
