/** What a project earned so far, and what each kind of cost came to. */
import { StyleSheet } from 'react-native'

import { profitHint } from '@/core/projects/fund/fundTerms'
import type { Project } from '@/core/projects/project'
import type { ProjectFigures } from '@/core/projects/projectFigures'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useCapabilities } from '@/store/team/capabilities'
import { useProjectFigures } from '@/store/views/projects'
import { useSetting, useWords } from '@/store/views/settings'
import { Sheet, StatementRow } from '@/ui/panels/statement'
import { Muted } from '@/ui/text/Muted'

/**
 * Shows nothing both without seeCost and while the figures load; FileCard above already has a
 * loading card for the same figures.
 */
export function ProfitPanel({ project }: { project: Project }) {
  const { seeCost } = useCapabilities()
  const figures = useProjectFigures(project)
  return seeCost && figures ? <Profit project={project} figures={figures} /> : null
}

function Profit({ project, figures }: { project: Project; figures: ProjectFigures }) {
  const { projectThe } = useWords()
  const symbol = useSetting('currencySymbol')
  const decimals = useSetting('decimals')
  const money = (amount: MoneyAmount) => formatMoney(amount, decimals)
  const { profit, profitBeforeOwn, ownEquipment, costs, supplierPaid } = figures
  // Apart from subcontract and equipment, which have rows of their own, these are shares of a
  // row's amount and serve only as its hint. Adding them to the rows would count them twice.
  const { siteMaterials, labourUnpaid, subcontract, subcontractHeld, equipment, equipmentUnbilled } = figures
  // The sign is told by the word and the tone, and the amount is written without it: a profit of
  // -250 reads as a loss of 250. Exactly zero counts as profit.
  const isLoss = profit < 0
  // Says how much of a row is of a special kind. With materials at 900 and siteMaterials at 300,
  // the row shows 900 and the hint says that 300 of it came from the store. A zero share gives no
  // hint.
  const hintOf = (amount: MoneyAmount, rest: string) =>
    amount === 0 ? undefined : `منها ${money(amount)} ${rest}`
  // The result comes first, then what it is made of. Materials, labour and other costs show even
  // at zero, while subcontractors, rented equipment and the company's own equipment appear only
  // when they are not zero. Own equipment stands below the costs total because it is an internal
  // charge and not money spent; the hint of the first row gives the profit before it. The closing
  // note on supplier payments tells the reader that they settle costs already listed and are not a
  // further cost.
  return (
    <Sheet title={`كم ربحت في ${projectThe}؟`} hint={profitHint(project)}>
      <StatementRow
        label={`${isLoss ? 'خسارة' : 'ربح'} ${projectThe} حتى الآن`}
        value={money(Math.abs(profit))}
        symbol={symbol}
        tone={isLoss ? 'out' : 'in'}
        hint={
          ownEquipment === 0
            ? undefined
            : `بعد تحميل معدات الشركة ${money(ownEquipment)} · قبل التحميل ${money(profitBeforeOwn)}`
        }
        total
        divided
      />
      <StatementRow
        label="مواد"
        value={money(figures.materials)}
        hint={hintOf(siteMaterials, 'من المخزن')}
        divided
      />
      <StatementRow
        label="عمالة"
        value={money(figures.labour)}
        hint={hintOf(labourUnpaid, 'لم تُدفع بعد')}
        divided
      />
      {subcontract !== 0 && (
        <StatementRow
          label="المقاولون الفرعيون"
          value={money(subcontract)}
          hint={hintOf(subcontractHeld, 'محجوز لديك، يُدفع عند التسليم')}
          divided
        />
      )}
      {equipment !== 0 && (
        <StatementRow
          label="معدات مؤجرة"
          value={money(equipment)}
          hint={hintOf(equipmentUnbilled, 'لم تُسجّل أو تُدفع بعد')}
          divided
        />
      )}
      <StatementRow label="مصاريف أخرى" value={money(figures.other)} divided />
      <StatementRow label="التكاليف" value={money(costs)} total divided />
      {ownEquipment !== 0 && (
        <StatementRow
          label="معدات الشركة"
          value={money(ownEquipment)}
          hint="تحميل داخلي بسعر اليوم، لا يخرج من الخزينة ولا يُحسب ضمن المصروفات"
          divided
        />
      )}
      {supplierPaid !== 0 && (
        <Muted size={12} style={styles.note}>
          {`دُفع للموردين على ${projectThe} ${money(supplierPaid)}، وهو سداد لتكاليف محسوبة أعلاه، لا تكلفة جديدة.`}
        </Muted>
      )}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  note: { paddingHorizontal: 14, paddingVertical: 10 },
})
