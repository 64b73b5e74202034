/** The file of a contractor's project: its contract, its profit, and what it cost. */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { type Project, projectStatus, projectStatusLabel } from '@/core/projects/project'
import { type ProjectCostRow, projectCostRows } from '@/core/projects/projectCosts'
import type { ProjectFigures } from '@/core/projects/projectFigures'
import { byId } from '@/core/records/lists'
import { formatDayShort } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { BudgetPanel } from '@/features/projects/budget/BudgetPanel'
import { STATUS_TONE } from '@/features/projects/projectLook'
import { Tranches } from '@/features/projects/tranches/Tranches'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useContract, useProjectFigures } from '@/store/views/projects'
import { useHasModule, useSetting, useWords } from '@/store/views/settings'
import { viewHook } from '@/store/views/view'
import { Chip } from '@/ui/controls/Chip'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Panel, PanelEmpty } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Stat } from '@/ui/panels/Stat'
import { Sheet, StatementRow } from '@/ui/panels/statement'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

const MOST_COSTS = 60

export function ContractProject({ project }: { project: Project }) {
  const { seeCost } = useCapabilities()
  const figures = useProjectFigures(project)
  if (!figures) return <LoadingCard />
  return (
    <>
      <FileCard project={project} figures={figures} />
      <Tranches project={project} />
      {seeCost && (
        <>
          <ProfitPanel project={project} figures={figures} />
          <BudgetPanel project={project} />
          <CostList project={project} />
        </>
      )}
    </>
  )
}

type PartProps = { project: Project; figures: ProjectFigures }

function FileCard({ project, figures }: PartProps) {
  const { c } = useTheme()
  const { customer } = useWords()
  const decimals = useSetting('decimals')
  const money = (amount: MoneyAmount) => formatMoney(amount, decimals)
  const status = projectStatus(project)
  const { startOn, endOn, notes } = project
  const { contract, invoiced, collected, owed, held, advanceLeft, toBill } = figures
  const isClientFunded = project.funding === 'client'
  const isPrice = useContract(project.id)?.earn === 'price'
  const heldBack = held > 0 || advanceLeft > 0
  const days = [startOn && `بدأ ${formatDayShort(startOn)}`, endOn && `التسليم ${formatDayShort(endOn)}`]
  return (
    <View style={styles.file}>
      <View style={styles.status}>
        <Chip tone={STATUS_TONE[status]}>{projectStatusLabel(status)}</Chip>
        <Muted size={12.5}>{days.filter(Boolean).join(' · ')}</Muted>
      </View>
      {notes ? <Muted>{notes}</Muted> : null}
      <TourAnchor id="project.file" style={styles.tiles}>
        <Stat
          label={isClientFunded ? (isPrice ? 'السعر المتفق عليه' : 'التكلفة التقديرية') : 'قيمة العقد'}
          value={contract === 0 ? '-' : money(contract)}
          hint={isClientFunded ? undefined : contract === 0 ? 'لم تُكتب بعد' : `باقي للفوترة ${money(toBill)}`}
        />
        <Stat label="فُوتر" value={money(invoiced)} />
        <Stat label="حُصّل" value={money(collected)} tone={c.paid} />
        <Stat
          label={heldBack ? 'مستحق الآن' : `باقي على ال${customer}`}
          value={money(owed)}
          tone={owed > 0 ? c.debt : c.muted}
        />
        {heldBack && (
          <>
            <Stat label="دفعة مقدمة لم تُسترد" value={money(advanceLeft)} hint="تُسترد من المستخلصات القادمة" />
            <Stat label={`المبلغ المحجوز لدى ال${customer}`} value={money(held)} hint="غير مستحق بعد" />
          </>
        )}
      </TourAnchor>
    </View>
  )
}

function ProfitPanel({ project, figures }: PartProps) {
  const { projectThe } = useWords()
  const written = useMoneyText()
  const decimals = useSetting('decimals')
  const money = (amount: MoneyAmount) => formatMoney(amount, decimals)
  const { profit, profitBeforeOwn, ownEquipment, costs, supplierPaid } = figures
  const { siteMaterials, labourUnpaid, subcontract, subcontractHeld, equipment, equipmentUnbilled } = figures
  const isLoss = profit < 0
  const hintOf = (amount: MoneyAmount, rest: string) =>
    amount === 0 ? undefined : `منها ${money(amount)} ${rest}`
  return (
    <Sheet
      title={`كم ربحت في ${projectThe}؟`}
      hint={
        project.funding === 'client'
          ? 'أتعابك: ما فوترته في كشوف العهدة، ونسبتك على ما صُرف ولم يُكشف بعد'
          : 'ما فُوتر بدون الضريبة، ناقص ما صُرف عليه حتى الآن'
      }
    >
      <StatementRow
        label={`${isLoss ? 'خسارة' : 'ربح'} ${projectThe} حتى الآن`}
        value={written(Math.abs(profit))}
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

const useCostRows = viewHook((books, projectId: string) => {
  if (!books.expenses || !books.purchases) return undefined
  const [suppliers, categories] = [byId(books.suppliers), byId(books.categories)]
  const names = {
    supplier: (id: string) => suppliers.get(id)?.name,
    category: (id: string) => categories.get(id)?.name,
  }
  return projectCostRows(projectId, books, books.settings.decimals, names)
})

function CostList({ project: { id } }: { project: Project }) {
  const { projectThe } = useWords()
  const { manageExpenses } = useCapabilities()
  const hasLabour = useHasModule('dailyLabour')
  const rows = useCostRows(id)
  if (!rows) return <LoadingCard />
  const add = () => router.push({ pathname: '/expenses', params: { new: '1', project: id } })
  return (
    <Panel title={`مصاريف ${projectThe}`} icon="wallet-money" count={rows.length || undefined}>
      {rows.length === 0 && (
        <PanelEmpty
          title="لا مصاريف بعد"
          body={`كل مصروف أو شراء${hasLabour ? ' أو يومية' : ''} تختار له ${projectThe} يُحسب هنا.`}
          action={manageExpenses ? 'سجّل مصروفًا' : undefined}
          onAction={add}
        />
      )}
      {rows.slice(0, MOST_COSTS).map((row) => (
        <PanelRow
          key={`${row.kind}:${row.id}`}
          title={row.label}
          subtitle={formatDayShort(row.date)}
          trailing={<Amount value={row.amount} />}
          onPress={openerOf(row)}
        />
      ))}
    </Panel>
  )
}

function openerOf({ kind, id }: ProjectCostRow): (() => void) | undefined {
  if (kind === 'purchase') return () => router.push({ pathname: '/purchase', params: { id } })
  if (kind === 'expense') return () => router.push({ pathname: '/expenses', params: { edit: id } })
  return undefined
}

const styles = StyleSheet.create({
  file: { gap: 10 },
  status: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  note: { paddingHorizontal: 14, paddingVertical: 10 },
})
