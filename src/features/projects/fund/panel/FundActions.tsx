/*
 * Draws the tiles and links under the fund's figures and opens the sheet that belongs to the one
 * pressed. A press stores a key of SHEETS, the key picks the component, and closing the sheet
 * clears the key. The statement to date is a page of its own and is opened by navigation instead.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { type FundFigures, returnableFund } from '@/core/projects/fund/fundFigures'
import type { Project } from '@/core/projects/project'
import { openFundToDate } from '@/features/projects/fund/openStatement'
import { BatchSheet } from '@/features/projects/fund/sheets/BatchSheet'
import { RequestSheet } from '@/features/projects/fund/sheets/RequestSheet'
import { ReturnSheet } from '@/features/projects/fund/sheets/ReturnSheet'
import { SpendSheet } from '@/features/projects/fund/sheets/SpendSheet'
import { StatementSheet } from '@/features/projects/fund/sheets/StatementSheet'
import { useMayManageContracts } from '@/features/projects/useMayManageContracts'
import { useCapabilities } from '@/store/team/capabilities'
import { useCreditOf } from '@/store/views/parties'
import { ActionTile } from '@/ui/controls/ActionTile'
import { TextLink } from '@/ui/forms/TextLink'

/**
 * The keys are also the type of the opened state, so a new sheet needs an entry here before a
 * button can open it. Each one is rendered with the same project, fund and onClose.
 */
const SHEETS = {
  batch: BatchSheet,
  spend: SpendSheet,
  statement: StatementSheet,
  request: RequestSheet,
  giveBack: ReturnSheet,
}

export function FundActions({ project, fund }: { project: Project; fund: FundFigures }) {
  // Two separate rights: this one shows the statement to date, mayManage shows whatever moves
  // money or bills it. A user with the first alone sees a single link.
  const { closeAccounts } = useCapabilities()
  const mayManage = useMayManageContracts()
  // Worked out from the fund and the customer's credit together, and the link for giving back is
  // hidden unless the result is above 0.
  const returnable = returnableFund(fund, useCreditOf(project.customerId))
  // One key for all sheets, so two can't be open at once.
  const [opened, setOpened] = useState<keyof typeof SHEETS>()
  // Capitalised because JSX takes a lower-case name for a built-in element. Once the key is
  // cleared the sheet is unmounted, and its own state goes with it.
  const OpenSheet = opened && SHEETS[opened]
  return (
    <>
      {mayManage && (
        <View style={styles.tiles}>
          <View style={styles.row}>
            <ActionTile icon="hand-money" label="استلمت عهدة" onPress={() => setOpened('batch')} />
            <ActionTile icon="cash-out" label="صرف من العهدة" onPress={() => setOpened('spend')} />
          </View>
          <View style={styles.row}>
            <ActionTile icon="document-text" label="كشف العهدة" onPress={() => setOpened('statement')} />
            <ActionTile
              icon="user-hand-up"
              label="اطلب عهدة جديدة"
              strong={fund.low}
              onPress={() => setOpened('request')}
            />
          </View>
        </View>
      )}
      <View style={styles.links}>
        {closeAccounts && (
          <TextLink label="كشف العهدة حتى اليوم" onPress={() => openFundToDate(project.id)} />
        )}
        {mayManage && returnable > 0 && (
          <TextLink label="إرجاع المتبقي للعميل" onPress={() => setOpened('giveBack')} />
        )}
      </View>
      {OpenSheet && <OpenSheet project={project} fund={fund} onClose={() => setOpened(undefined)} />}
    </>
  )
}

const styles = StyleSheet.create({
  tiles: { gap: 8 },
  row: { flexDirection: 'row', gap: 8 },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 24, rowGap: 8 },
})
