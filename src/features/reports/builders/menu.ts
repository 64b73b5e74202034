/** Which dishes to keep, to price anew, to show or to drop: by how much they sell, and what one of them earns. */
import { FEE_LINE } from '@/core/food/delivery'
import { costCoverage } from '@/core/reports/costCoverage'
import { coverageNote } from '@/core/reports/profitNotes'
import type { TopProduct } from '@/core/reports/topLists'
import { counted, NOUNS } from '@/core/values/counted'
import { roundHalfUp, roundTo, sumOf } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import { link, qty, type Report, type ReportKit } from '@/features/reports/kit'
import { columnsFor, tableOf } from '@/features/reports/table'
import { soldProducts, tradeRows } from './trade'

/**
 * The order of the keys is the order in which the classes appear in the headline, the sections,
 * the notes and the digest rows. The name serves as both headline label and section title.
 */
const CLASSES = {
  star: {
    name: 'مطلوبة ومربحة',
    advice: 'مطلوبة ومربحة: أبقها ظاهرة في المنيو، وحافظ على جودتها وسعرها.',
    tone: 'paid',
  },
  plowhorse: {
    name: 'مطلوبة وقليلة الربح',
    advice: 'مطلوبة وقليلة الربح: ارفع سعرها قليلًا أو خفّض تكلفتها.',
    tone: 'accent',
  },
  puzzle: {
    name: 'مربحة وقليلة الطلب',
    advice: 'مربحة وقليلة الطلب: اعرضها على الزبائن بوضوح أكثر، أو أدخلها في عرض.',
    tone: 'warn',
  },
  dog: {
    name: 'قليلة الطلب والربح',
    advice: 'قليلة الطلب والربح: راجع سعرها ومكوناتها، أو احذفها من المنيو.',
    tone: 'debt',
  },
} as const

type MenuClass = keyof typeof CLASSES

/**
 * The cast restores the key type that Object.keys widens to strings.
 */
const CLASS_NAMES = Object.keys(CLASSES) as readonly MenuClass[]

/** Of the average quantity of a dish, what still counts as much asked for. */
const POPULAR_FROM = 0.7

/**
 * Sorts dishes into four classes by two tests: quantity against a part of the average quantity,
 * and profit per unit against the average profit per unit. Both averages come from the dishes
 * being classed, so leaving one out can move the others.
 */
export function buildMenuEngineering(kit: ReportKit): Report {
  const documents = tradeRows(kit)
  // Every delivery carries its fee. As a dish it would outsell and out-earn what the kitchen makes.
  const sold = soldProducts(kit, documents).filter(({ key, qty: count }) => count > 0 && key !== FEE_LINE)
  // A dish with even a part of its sales uncosted is left out, since its profit per unit would be
  // wrong. Sorting here also settles the order within each class, because the later filters keep
  // it.
  const dishes = sold.filter(({ uncosted }) => uncosted === 0).sort((a, b) => b.profit - a.profit)
  // Counts the dishes left out for want of a cost. The fee line and items with no net quantity
  // were dropped earlier and are not among them.
  const uncosted = sold.length - dishes.length
  const quantity = sumOf(dishes, (dish) => dish.qty)
  // Three dishes selling 50, 30 and 10 average 30, so the bar is 21 and the first two count as
  // popular. Without dishes it is 0, which keeps NaN out of the digest.
  const popularFrom = dishes.length > 0 ? (POPULAR_FROM * quantity) / dishes.length : 0
  // Weighted by quantity: 50 units earning 2 each and 10 earning 8 each give 180 / 60 = 3, where a
  // plain average of the two dishes would say 5.
  const averageProfit = quantity > 0 ? sumOf(dishes, ({ profit }) => profit) / quantity : 0
  // Relies on the filter above that keeps quantities over zero; without it this could divide by
  // zero.
  const unitProfit = (dish: TopProduct) => dish.profit / dish.qty
  const classOf = (dish: TopProduct): MenuClass => {
    // Meeting a bar exactly is enough on both tests, so a dish that is alone on the list comes out
    // as a star.
    const isProfitable = unitProfit(dish) >= averageProfit
    if (dish.qty >= popularFrom) return isProfitable ? 'star' : 'plowhorse'
    return isProfitable ? 'puzzle' : 'dog'
  }
  // A class without dishes is dropped here, and with it its headline figure, its section and its
  // advice.
  const classes = CLASS_NAMES.map((id) => ({
    ...CLASSES[id],
    dishes: dishes.filter((dish) => classOf(dish) === id),
  })).filter((each) => each.dishes.length > 0)

  const { text, number } = columnsFor<TopProduct>(kit)
  // Shared by every section and by the digest. The group column has no label or text, as the
  // section title already names the class on screen.
  const columns = [
    text('الصنف', 'item', ({ name }) => name),
    { name: 'group', value: (dish: TopProduct) => CLASSES[classOf(dish)].name },
    number('المباع', 'qty', (dish) => dish.qty),
    {
      label: 'الربح للوحدة',
      kind: 'money',
      // Shows the size without the sign. As quantities are positive, a loss per unit goes with a
      // total loss, and the tone of the row marks that.
      text: (dish: TopProduct) => kit.money(Math.abs(roundHalfUp(unitProfit(dish)))),
      name: 'margin_per_unit',
      // Keeps the sign that the text drops. Rounding comes first because the division can leave
      // fractions: 1000 / 3 becomes 333.
      value: (dish: TopProduct) => kit.num(roundHalfUp(unitProfit(dish))),
    },
    { label: 'مجموع الربح', kind: 'money', text: ({ profit }: TopProduct) => kit.money(Math.abs(profit)) },
  ] as const
  // Covers all the documents, including items left out of the classes, so its note can speak of
  // more sales than the tables show.
  const coverage = costCoverage(documents, kit.decimals, kit.costScope(), kit.holds())

  return finish(
    kit,
    {
      title: 'تحليل المنيو',
      headline: [
        { label: 'الأصناف المباعة', value: qty(dishes.length) },
        { label: 'متوسط الربح للوحدة', value: kit.money(roundHalfUp(averageProfit)) },
        ...classes.map(({ name, tone, ...each }) => ({ label: name, value: qty(each.dishes.length), tone })),
      ],
      sections: classes.map(({ name, ...each }) => ({
        title: name,
        ...tableOf(each.dishes, columns, ({ key, profit }) => ({
          tone: profit < 0 ? 'debt' : undefined,
          href: kit.names().product(key) && kit.href(link.product(key)),
        })).view,
      })),
      notes: [
        ...classes.map(({ advice }) => advice),
        uncosted > 0 &&
          `${counted(uncosted, NOUNS.product)} بيعت بلا تكلفة مسجّلة، فتُركت خارج التصنيف حتى تُضاف تكلفتها.`,
        coverageNote(coverage, kit.money),
      ],
      href: '/reports',
    },
    {
      figures: {
        items: dishes.length,
        sold: quantity,
        avg_margin_per_unit: kit.num(roundHalfUp(averageProfit)),
        popular_from_qty: roundTo(popularFrom, 1),
      },
      ...tableOf(
        classes.flatMap((each) => each.dishes),
        columns,
      ).digest,
    },
  )
}
