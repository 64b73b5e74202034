/** A whole page of products with a quantity each. Only those on screen are mounted, as it may list the catalogue. */
import type { ReactElement } from 'react'
import { StyleSheet, View } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { Button } from '@/ui/controls/Button'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { RecordList } from '@/ui/rows/RecordList'
import { PageSheet } from '@/ui/sheets/PageSheet'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Quantities } from './useQuantities'

/**
 * The id is both the key of the row in the list and the key of its quantity, so a product may
 * stand in the lines just once.
 */
type Line = { readonly productId: RecordId; readonly name: string }

type QtySheetProps = {
  title: string
  subtitle: string
  /** Stands over the list. */
  head: ReactElement
  /** Absent while they load. */
  lines: readonly Line[] | undefined
  empty: string
  /**
   * Held by the caller and not by the rows, so that a row which scrolls off and is unmounted loses
   * nothing of what was typed.
   */
  quantities: Quantities
  action: string
  /**
   * Comes on top of the loading: the button is off while the lines are absent, whatever is passed
   * here.
   */
  disabled?: boolean
  /** Said where the saving fails for no reason that has words of its own. */
  failure: string
  /**
   * Must reject when the saving fails, since a promise that resolves closes the sheet. What it
   * resolves to is ignored.
   */
  onSave: () => Promise<unknown>
  onClose: () => void
}

export function QtySheet(props: QtySheetProps) {
  const { title, subtitle, head, lines, empty, quantities, action, disabled, onSave, onClose } = props
  const { isBusy, error, submit } = useSubmit((problem) => refusalText(problem, props.failure))
  // The order matters: closing waits for the save. If that rejects, the close is skipped and the
  // sheet stays open with the typed quantities, ready for another try.
  const save = () =>
    submit(async () => {
      await onSave()
      onClose()
    })
  return (
    <PageSheet
      title={title}
      subtitle={subtitle}
      busy={isBusy}
      isTyped={quantities.isTyped}
      onClose={onClose}
      footer={
        <>
          <RefusalNote text={error} />
          <Button busy={isBusy} disabled={disabled || !lines} onPress={save}>
            {action}
          </Button>
        </>
      }
    >
      <View style={styles.head}>{head}</View>
      <RecordList
        rows={lines}
        keyOf={({ productId }) => productId}
        hasFields
        empty={<Muted style={styles.empty}>{empty}</Muted>}
      >
        {({ productId, name }) => (
          <QtyRow
            name={name}
            text={quantities.textOf(productId)}
            onChange={(text) => quantities.type(productId, text)}
          />
        )}
      </RecordList>
    </PageSheet>
  )
}

type QtyRowProps = { name: string; text: string; onChange: (text: string) => void }

/**
 * Keeps no state of its own and shows the text it is handed, so a row that is mounted again comes
 * back as it was typed. The product's name also labels the field, which is how a screen reader,
 * and the test of the count, tells one field from the next.
 */
function QtyRow({ name, text, onChange }: QtyRowProps) {
  const { c } = useTheme()
  return (
    <View style={[styles.row, { borderColor: c.ruleSoft }]}>
      <Text grow numberOfLines={2}>
        {name}
      </Text>
      <NumericInput
        aria-label={name}
        placeholder="0"
        value={text}
        onChangeText={onChange}
        style={styles.qty}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  head: { paddingHorizontal: 16, paddingVertical: 10 },
  empty: { paddingVertical: 24 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 60,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  qty: { width: 104 },
})
