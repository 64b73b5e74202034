/** Where the price labels of a style are printed, and its products given the barcodes that they lack. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { fillStyleBarcodes } from '@/books/catalogue/styles/shopBarcodes'
import type { Product } from '@/core/catalogue/product'
import { styleCells } from '@/core/catalogue/styleStock'
import type { ProductStyle } from '@/core/catalogue/styles'
import type { RecordId } from '@/core/records/record'
import { counted, NOUNS, type NounForms } from '@/core/values/counted'
import { formatNumber } from '@/core/values/numbers'
import { unsentStatus } from '@/features/print/printStatus'
import { usePrinting } from '@/features/print/usePrinting'
import { useProducts } from '@/store/views/lists'
import { useStyle } from '@/store/views/styles'
import { Button } from '@/ui/controls/Button'
import { Segmented } from '@/ui/controls/Segmented'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { LineIcon } from '@/ui/icons/LineIcon'
import { refusalText } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { labelCount, labelsJob } from './labelsJob'

const TITLE = 'ملصقات الباركود'

/**
 * The order matters: one, two, the plural that follows 3 to 10, and the singular that follows 11
 * and above, as Arabic counts.
 */
const LABEL: NounForms = ['ملصق واحد', 'ملصقين', 'ملصقات', 'ملصقًا']

/** A stock that was mistyped gives millions, and drawing them would end the app. */
const MOST_AT_ONCE = 5_000

/**
 * The number is taken from the limit, so the two can't drift apart. The mode it advises is quoted
 * by its label in MODES, and so it is in the text below; a new label has to be changed in all
 * three.
 */
const TOO_MANY = `لا يُطبع أكثر من ${formatNumber(MOST_AT_ONCE)} ملصق دفعة واحدة. راجع المخزون، أو اختر «لكل مقاس ولون».`

const NO_PIECES = 'لا توجد قطع في المخزون. اختر «لكل مقاس ولون».'

const NOT_READY = 'تعذّر تجهيز الملصقات. حاول مجددًا.'

/**
 * The values are `perPiece` itself, so the switch can set the state directly.
 */
const MODES = [
  { value: true, label: 'لكل قطعة' },
  { value: false, label: 'لكل مقاس ولون' },
]

/**
 * Waits for the style and the products, so that Labels can count from its first render without
 * handling a missing one.
 */
export function LabelsScreen({ styleId }: { styleId: RecordId }) {
  const style = useStyle(styleId)
  const products = useProducts()
  // Null has to be caught before the next line, which would take it too and show a missing style
  // as one that is still awaited.
  if (style === null) return <StatePage title={TITLE} empty={{ icon: 'bag', title: 'هذا الصنف غير موجود' }} />
  if (!style || !products) return <StatePage title={TITLE} />
  return <Labels style={style} products={products} />
}

function Labels({ style, products }: { style: ProductStyle; products: readonly Product[] }) {
  const { c } = useTheme()
  // One label for each piece in stock is the first choice, so a style that is out of stock opens
  // with nothing to print and the note that says so.
  const [perPiece, setPerPiece] = useState(true)
  // The job gets the id, the mode and the target, and not the cells counted below. That count
  // serves the title, the buttons and the notes.
  const printing = usePrinting((target) => labelsJob(style.id, { perPiece, target }), 'مشاركة الملصقات')
  // Has its own busy state and error, apart from those of printing, so a failure here is told in
  // words about barcodes.
  const codes = useSubmit((failure) => refusalText(failure, 'تعذّر إنشاء الباركود. حاول مجددًا.'))
  const cells = styleCells(style, products)
  const count = labelCount(cells, { perPiece })
  // An empty barcode counts as a missing one. The count is of products and not of labels, so it
  // stays the same in both modes.
  const codeless = cells.filter(({ product }) => !product.barcode).length
  // Printing and making barcodes hold each other up. Otherwise labels could go out without their
  // bars while the barcodes are still being made.
  const isBusy = Boolean(printing.busy) || codes.isBusy
  // Exactly 5_000 labels may still be printed; 5_001 may not, and neither may none. Sharing is
  // bound by the same rule, since it draws the same labels.
  const canPrint = !isBusy && count > 0 && count <= MOST_AT_ONCE
  // A count that can't be printed is told before the outcome of an earlier print, as it is what
  // keeps the buttons disabled now. A failure to make barcodes goes before both where the note is
  // drawn.
  const problem = countProblem(count, perPiece) ?? unsentStatus(printing.unsent ?? printing.state, NOT_READY)

  // Each button is marked busy only for its own target, while both are disabled together. The card
  // about missing barcodes goes away by itself once no product lacks one.
  return (
    <Screen>
      <PageHeader title={`ملصقات ${style.name}`} subtitle={counted(count, LABEL)} back />
      <ColumnScroll underHeader>
        <View style={styles.page}>
          <Segmented options={MODES} value={perPiece} onChange={setPerPiece} />
          <View style={styles.pair}>
            <Button
              icon={<LineIcon name="printer" color={c.accentInk} />}
              busy={printing.busy === 'print'}
              disabled={!canPrint}
              onPress={printing.print}
              style={styles.half}
            >
              طباعة
            </Button>
            <Button
              variant="secondary"
              icon={<LineIcon name="share" color={c.ink} />}
              busy={printing.busy === 'share'}
              disabled={!canPrint}
              onPress={printing.share}
              style={styles.half}
            >
              مشاركة PDF
            </Button>
          </View>
          {codeless > 0 && (
            <Card style={styles.codeless}>
              <Text bold tone={c.warn}>
                {`${counted(codeless, NOUNS.product)} بلا باركود، فتُطبع ملصقاتها بلا خطوط.`}
              </Text>
              <Button
                variant="secondary"
                busy={codes.isBusy}
                disabled={isBusy}
                onPress={() => codes.submit(async () => void (await fillStyleBarcodes(style.id)))}
              >
                أنشئ باركود
              </Button>
            </Card>
          )}
          <RefusalNote text={codes.error ?? problem} />
          <Muted size={12}>
            تُطبع على ورقة A4 ثلاثة في الصف وثمانية صفوف، أو على ورق الرول ملصقًا تحت الآخر، حسب ورق الطباعة في
            الإعدادات.
          </Muted>
        </View>
      </ColumnScroll>
    </Screen>
  )
}

/** Why this number of labels can't be printed. It stands there before anybody taps in vain. */
function countProblem(count: number, perPiece: boolean): string | undefined {
  // Too many is refused in both modes. None is explained only for pieces, because the note advises
  // the other mode and would be no help to somebody who already chose it.
  if (count > MOST_AT_ONCE) return TOO_MANY
  return count === 0 && perPiece ? NO_PIECES : undefined
}

const styles = StyleSheet.create({
  page: { gap: 14 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
  codeless: { gap: 12 },
})
