/** What all projects of a closed period come to, and what the company itself cost to run. */
import { StyleSheet, View } from 'react-native'

import type { PeriodClose } from '@/core/projects/close/periodClose'
import { useWords } from '@/store/views/settings'
import { Panel, PanelEmpty } from '@/ui/panels/Panel'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { CloseFigures, Rule } from './CloseFigures'
import { CloseLine, ResultLine } from './CloseLine'

type CompanyCloseProps = { close: PeriodClose; label: string }

/**
 * Draws two panels from one close. The first carries the projects' profit down through the
 * company's own costs to the net result, and the second lists those costs by name. `overheadTotal`
 * stands in both, as a step towards `net` above and as the sum of the list below, so the two
 * panels agree. The cost rows are keyed by name, which needs each name to come once in
 * `overheads`.
 */
export function CompanyClose({ close, label }: CompanyCloseProps) {
  const { c } = useTheme()
  const { project, projects } = useWords()
  const { totals, overheads, overheadTotal, net } = close
  // CloseLine draws amounts without their sign, so a profit of -500 would read as 500. The loss
  // word and the debt tone tell it apart, and the word replaces CloseLine's own default for
  // amounts below zero.
  const isLoss = totals.profit < 0
  return (
    <>
      <Panel title="الإجمالي" icon="calculator" hint={label}>
        <View style={styles.lines}>
          <CloseFigures figures={totals} />
          <Rule />
          <CloseLine
            label={`ربح ${projects}`}
            amount={totals.profit}
            {...(isLoss && { tone: c.debt, word: 'خسارة' })}
          />
          <CloseLine label="مصاريف الشركة" amount={overheadTotal} />
          <ResultLine gain="صافي الربح" loss="صافي الخسارة" amount={net} />
        </View>
      </Panel>
      <Panel
        title="مصاريف الشركة"
        icon="wallet-money"
        tone="warn"
        count={overheads.length}
        hint={`ما لم يُصرف على ${project}`}
      >
        {overheads.length === 0 ? (
          <PanelEmpty title="لا مصاريف في هذه الفترة" />
        ) : (
          <View style={styles.lines}>
            {overheads.map(({ name, amount }) => (
              <CloseLine key={name} label={name} amount={amount} />
            ))}
            <Rule />
            <CloseLine bold label="الإجمالي" amount={overheadTotal} />
          </View>
        )}
      </Panel>
    </>
  )
}

const styles = StyleSheet.create({ lines: { gap: 8, paddingHorizontal: 14, paddingBottom: 14 } })
