/** The reports as the page of reports lists them. */
import type { ReportKind } from '@/core/reports/reportKinds'
import type { FlatIconName } from '@/ui/icons/FlatIcon'

/** These need to be told whose they are: the page of each customer, supplier, product or account has its own. */
type PersonalKind = 'customer_statement' | 'supplier_statement' | 'stock_moves' | 'account_ledger'

/**
 * Written as an exclusion, so a kind that is added to ReportKind counts as listed unless it is
 * also named as personal. The compiler then asks for its entry in LISTED_REPORTS.
 */
export type ListedKind = Exclude<ReportKind, PersonalKind>

/**
 * What a row on the page shows before its report is opened. The icon is checked against the known
 * names, so a misspelt one does not compile.
 */
type Listed = { readonly title: string; readonly hint: string; readonly icon: FlatIconName }

/**
 * The Record type demands an entry for each listed kind, but it cannot see whether the kind also
 * stands in a family: without that it would have a title and still not appear on the page. The
 * test beside this file checks it. A title here must equal the report's own title up to its first
 * colon, so the two are changed together. The order of the entries does not matter to the page,
 * which looks them up by kind.
 */
export const LISTED_REPORTS: Readonly<Record<ListedKind, Listed>> = {
  sales: { title: 'المبيعات', hint: 'ما بعته، حسب اليوم أو الصنف أو الزبون', icon: 'chart-2' },
  margins: { title: 'هامش الربح', hint: 'أي صنف أو زبون يربحك', icon: 'tag-price' },
  returns: { title: 'الرواجع', hint: 'ما رجع، ولماذا', icon: 'undo-left-round' },
  invoices: { title: 'الفواتير', hint: 'كل فاتورة وما بقي عليها', icon: 'bill-list' },
  quotes: { title: 'عروض الأسعار', hint: 'ما ينتظر ردًا، وما صار بيعًا', icon: 'document-text' },
  channels: { title: 'المبيعات حسب نوع الطلب', hint: 'في المكان، وخارجي، وتوصيل', icon: 'chef-hat' },
  sales_by_rep: { title: 'المبيعات حسب المندوب', hint: 'ما باعه كل مندوب', icon: 'users-group-rounded' },
  sales_by_group: {
    title: 'المبيعات حسب فئة الزبائن',
    hint: 'جملة ومفرّق وغيرهما',
    icon: 'users-group-rounded',
  },
  sales_by_route: { title: 'المبيعات حسب الخط', hint: 'ما يبيعه كل خط توزيع', icon: 'delivery' },

  kpis: { title: 'المؤشرات', hint: 'أهم الأرقام في نظرة واحدة', icon: 'chart-square' },
  income_statement: { title: 'قائمة الدخل', hint: 'ما ربحته بعد كل ما صرفته', icon: 'graph-up' },
  balance_sheet: { title: 'الميزانية العمومية', hint: 'ما تملكه وما عليك', icon: 'calculator' },
  cash_flow: {
    title: 'التدفقات النقدية',
    hint: 'من أين جاء النقد وأين ذهب',
    icon: 'round-transfer-horizontal',
  },
  trial_balance: { title: 'ميزان المراجعة', hint: 'رصيد كل حساب', icon: 'checklist-minimalistic' },
  journal: { title: 'القيود اليومية', hint: 'كل قيد بمدينه ودائنه', icon: 'notebook-bookmark' },
  tax: { title: 'الضريبة', hint: 'ما جمعته منها وما دفعته', icon: 'bill-check' },
  zakat: { title: 'الزكاة', hint: 'وعاؤها، وما يجب فيه', icon: 'hand-money' },
  checks: { title: 'ملاحظات على الدفتر', hint: 'ما ينبغي أن تراجعه', icon: 'shield-check' },

  cash_position: { title: 'الخزينة والمصارف', hint: 'كم معك، وأين', icon: 'safe-square' },
  expenses: { title: 'المصروفات', hint: 'أين يذهب المال', icon: 'wallet-money' },
  payroll: { title: 'الرواتب والسلف', hint: 'ما دُفع للموظفين وما بقي', icon: 'users-group-rounded' },
  forecast: { title: 'توقعات السيولة', hint: 'ما سيدخل وما سيخرج قريبًا', icon: 'calendar-date' },

  overdue: { title: 'المتأخرات', hint: 'ديون فات موعدها', icon: 'danger-triangle' },
  receivables_aging: { title: 'أعمار ديون الزبائن', hint: 'من عليه، ومنذ متى', icon: 'clock-circle' },
  payables_aging: { title: 'مستحقات الموردين', hint: 'ما عليك، ومنذ متى', icon: 'cash-out' },
  purchases: { title: 'المشتريات', hint: 'ما اشتريته، ومن أين', icon: 'cart-large-2' },
  cheques: { title: 'الصكوك', hint: 'ما لك وما عليك', icon: 'banknote-2' },
  landed_costs: { title: 'تكلفة البضاعة الواصلة', hint: 'كم كلّفتك بعد الشحن والجمارك', icon: 'delivery' },
  fx_position: { title: 'الالتزامات بالعملات', hint: 'ما عليك بغير عملتك', icon: 'dollar' },

  stock_value: { title: 'قيمة المخزون', hint: 'ثمن ما على الرفوف', icon: 'box' },
  low_stock: { title: 'الناقص', hint: 'ما قارب على النفاد', icon: 'bell' },
  slow_stock: { title: 'الأصناف الراكدة', hint: 'ما لم يُبع منذ مدة', icon: 'archive' },
  recipe_costs: { title: 'تكلفة الأصناف المركّبة', hint: 'ما يكلّفه كل صنف له مكونات', icon: 'pie-chart-2' },
  menu_engineering: { title: 'تحليل المنيو', hint: 'ما يُطلب كثيرًا، وما يربح', icon: 'crown-star' },
  consumption: { title: 'استهلاك المكونات', hint: 'ما دخل في الأصناف المباعة', icon: 'dollar' },

  projects: { title: 'المشاريع', hint: 'كلفة كل مشروع وربحه', icon: 'folder' },
  period_close: { title: 'تقرير إغلاق الفترة', hint: 'المشاريع والعهد والمصاريف العامة', icon: 'calculator' },
  activity: { title: 'سجل النشاط', hint: 'من فعل ماذا', icon: 'history' },
}

/**
 * The page follows this order, both for the families and for the reports within them. A family's
 * title is also its React key, so no two may be the same. A kind that stood in two families would
 * be shown twice, and one left out of them not at all; the test compares the sorted kinds with the
 * listed ones and fails in both cases. Being named here does not open a report to a member, since
 * the page keeps just the kinds that are allowed.
 */
export const REPORT_FAMILIES: readonly { readonly title: string; readonly kinds: readonly ListedKind[] }[] = [
  {
    title: 'البيع',
    kinds: [
      'sales',
      'margins',
      'returns',
      'invoices',
      'quotes',
      'channels',
      'sales_by_rep',
      'sales_by_group',
      'sales_by_route',
    ],
  },
  { title: 'النقد', kinds: ['cash_position', 'expenses', 'payroll', 'forecast'] },
  {
    title: 'الديون والمشتريات',
    kinds: [
      'overdue',
      'receivables_aging',
      'payables_aging',
      'purchases',
      'cheques',
      'landed_costs',
      'fx_position',
    ],
  },
  {
    title: 'المخزون',
    kinds: ['stock_value', 'low_stock', 'slow_stock', 'recipe_costs', 'menu_engineering', 'consumption'],
  },
  {
    title: 'الدفاتر',
    kinds: [
      'kpis',
      'income_statement',
      'balance_sheet',
      'cash_flow',
      'trial_balance',
      'journal',
      'tax',
      'zakat',
      'checks',
    ],
  },
  { title: 'العمل', kinds: ['projects', 'period_close', 'activity'] },
]

/**
 * Narrows any text, such as a part of an address, to a kind that has an entry: 'sales' passes,
 * while 'stock_moves', an empty text and undefined do not. Object.hasOwn looks at the table's own
 * keys alone. With the in operator, a word like 'toString' would pass too, because objects inherit
 * it, and the lookup after it would give a function instead of a title.
 */
export const isListed = (kind: string | undefined): kind is ListedKind =>
  !!kind && Object.hasOwn(LISTED_REPORTS, kind)
