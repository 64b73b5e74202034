/*
 * Builds the first steps of a wholesaler from his books and from the modules that are on. No step
 * is ticked off by hand: whether it is done is worked out from the records on each call, so
 * archiving the only route opens its step again. The rows keep their order, and those whose module
 * is off are dropped at the end.
 */
import type { Books } from '@/core/books'
import type { ModuleId } from '@/core/trade/modules'
import { hasAny, hasPack, hasSale } from './retailChecklist'
import { type ChecklistStep, offeredSteps, path } from './step'

type WholesaleBooks = Pick<
  Books,
  'customers' | 'invoices' | 'catalog' | 'priceLists' | 'routes' | 'vanLoads' | 'payments' | 'entries'
>

/** Money from a customer, and not a use of what he had in credit. */
function hasCollected({ payments, entries }: WholesaleBooks): boolean {
  // A payment of 50 counts unless it was drawn from the balance. So does a customer's credit entry
  // of -50, but only if it names a method.
  return Boolean(
    payments?.some(({ amount, fromBalance }) => amount > 0 && !fromBalance) ||
      entries?.some(
        ({ party, kind, method, amount }) =>
          party === 'customer' && kind === 'credit' && method && amount < 0,
      ),
  )
}

/** Nothing while its lists are loading. */
export function wholesaleChecklist(
  modules: readonly ModuleId[],
  books: WholesaleBooks,
): ChecklistStep[] | undefined {
  const { customers, invoices, catalog, priceLists, routes, vanLoads } = books
  // The other lists may still be loading. Until they arrive, the steps for prices, routes and
  // collecting read as not done if their module is on.
  if (!customers || !invoices || !catalog) return undefined
  const has = (id: ModuleId) => modules.includes(id)
  return offeredSteps([
    {
      id: 'customers',
      label: 'أضف الزبائن الذين تورّد لهم',
      hint: 'الاسم والهاتف، والفئة وسقف الدين لكل زبون.',
      done: hasAny(customers),
      go: path('/customers'),
    },
    {
      id: 'prices',
      when: has('priceTiers'),
      label: 'أنشئ قوائم الأسعار',
      hint: 'جملة ونصف جملة وتجزئة، وكل زبون يشتري بسعر فئته.',
      done: Boolean(priceLists?.some(({ kind, archived }) => kind === 'group' && !archived)),
      go: path('/price-lists'),
    },
    {
      id: 'packs',
      when: has('packs'),
      label: 'سجّل الكرتونة لأصنافك',
      hint: 'كم حبة في الكرتونة، وسعرها، لتبيع وتشتري بها.',
      done: hasPack(catalog),
      go: path('/products'),
    },
    {
      id: 'route',
      when: has('salesReps'),
      label: 'أنشئ أول خط توزيع',
      hint: 'أيام الزيارة، والمندوب، والزبائن بالترتيب.',
      done: Boolean(routes?.some(({ archived }) => !archived)),
      go: path('/routes'),
    },
    {
      id: 'invoice',
      label: 'أصدر أول فاتورة',
      hint: 'بسعر فئة الزبون، نقدًا أو على الحساب.',
      done: hasSale(invoices),
      go: path('/new'),
    },
    {
      id: 'van',
      when: has('salesReps'),
      label: 'حمّل سيارة المندوب',
      hint: 'ما خرج صباحًا، ثم جرد ما رجع آخر اليوم.',
      done: hasAny(vanLoads),
      go: path('/rep-day'),
    },
    {
      id: 'collect',
      when: has('collections'),
      label: 'اقبض أول دفعة من زبون',
      hint: 'من «التحصيل»: الأقدم دينًا أولًا.',
      done: hasCollected(books),
      go: path('/collections'),
    },
  ])
}
