/*
 * Prints one trial page on the paper it is given and tells how that went. Pressing the button runs
 * print from usePrinting, whose busy and state then drive the button and the status line. The
 * printer named under the button is looked up separately, from the device's settings and the
 * paper.
 */
import { StyleSheet, View } from 'react-native'

import { type DevicePrintSettings, printerFor } from '@/core/settings/devicePrint'
import type { Paper } from '@/core/settings/documentDesign'
import { PAPER_LABEL } from '@/core/settings/papers'
import { PadBanner } from '@/features/print/PadBanner'
import { printStatus } from '@/features/print/printStatus'
import { usePrinting } from '@/features/print/usePrinting'
import { useSettings } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** Prints a page that shows whether the printer is ready and its paper the right one. */
export function TestPrint({ device, paper }: { device: DevicePrintSettings; paper: Paper }) {
  const { c } = useTheme()
  const settings = useSettings()
  const { busy, state, print } = usePrinting((target) => ({
    doc: { kind: 'test' },
    settings,
    paper,
    copies: 1,
    target,
  }))
  // May be missing, in which case the line under the button names the paper alone.
  const printer = printerFor(device, paper)

  // Left out while a print is running, so that an earlier outcome does not stand beside it. The 1
  // matches copies in the job above, so change the two together.
  const status = busy ? undefined : printStatus(state, 1)
  return (
    <View style={styles.test}>
      <PadBanner paper={paper} />
      <Button
        variant="secondary"
        busy={Boolean(busy)}
        icon={<LineIcon name="printer" color={c.ink} />}
        onPress={print}
      >
        اطبع صفحة تجربة
      </Button>
      <Muted>
        {printer ? `على ${PAPER_LABEL[paper]} إلى ${printer.label}.` : `على ${PAPER_LABEL[paper]}.`}
      </Muted>
      {status && <Muted>{status}</Muted>}
    </View>
  )
}

const styles = StyleSheet.create({ test: { gap: 8, marginTop: 14 } })
