import { StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { withoutGaps } from '@/core/values/typedNumbers'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { figureFieldStyle, Input } from '@/ui/forms/Input'
import { ScanButton } from '@/ui/scanner/ScanButton'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CodeHint } from './CodeHint'

type BarcodeFieldProps = {
  label: string
  hint: string
  /** What is wrong with the typed code, said in place of the hint. */
  warning?: string
  value: string
  productId: RecordId
  onChange: (barcode: string) => void
}

/** A barcode, typed or read off the goods. */
export function BarcodeField({ label, hint, warning, value, productId, onChange }: BarcodeFieldProps) {
  const { c } = useTheme()
  return (
    <Field
      label={label}
      hint={
        warning ? (
          <Hint tone={c.warn}>{warning}</Hint>
        ) : (
          <CodeHint code={value} productId={productId}>
            {hint}
          </CodeHint>
        )
      }
    >
      <View style={styles.line}>
        <Input
          // Digits as a rule, but a scanner may also type letters, which a field for numbers would drop.
          inputMode="numeric"
          autoComplete="off"
          value={value}
          onChangeText={(text) => onChange(withoutGaps(text))}
          style={[figureFieldStyle, styles.code]}
        />
        <ScanButton onCode={onChange} />
      </View>
    </Field>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  code: { flex: 1, minWidth: 0 },
})
