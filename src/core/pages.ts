/**
 * The pages of the app: one row for each route, with all that is known of a page before it opens. The guards, the
 * navigation stack, the account tab, the create button, the home's tiles and the links of records read these rows.
 * A new page is one row here and one file in `screens`; the check finds the one without the other.
 */
import type { Needed } from '@/core/team/capabilities'
import type { ModuleId } from '@/core/trade/modules'

/**
 * A row may stand in more than one group: '/settings/backup' is listed under 'business' and under
 * 'space'. The group is set apart from `space`, and no type ties the two.
 * '/settings/delete-business' has `space: 'both'`, yet its only group is 'space', while
 * '/settings/data', also 'both', is only under 'business'. So a change to where a page may be
 * opened does not move it on the account tab, nor the other way round; look at both fields when
 * either is changed.
 */
export type AccountGroup = 'books' | 'business' | 'wallet' | 'space'

/**
 * Only `path`, `can` and `title` must be given. The flags are typed as `true` and not as boolean,
 * so "no" is said in one way only, by leaving the field out, and a row with `startsWork: false`
 * does not compile. `Path` and `Icon` are parameters so that `table` can collect the exact strings
 * of its rows; with plain `string` here, `Page['path']` would accept any text. The other fields
 * are checked against the fixed types written below.
 */
type Row<Path extends string, Icon extends string> = {
  /** The file's place under `screens`, without the groups in round brackets. */
  readonly path: Path
  /** Who may open it. "inherited": whoever may open the page whose path this one's begins with. */
  readonly can: Needed | 'everybody' | 'inherited'
  /** It is not offered to a business without this module, or without any of these. */
  readonly module?: ModuleId | readonly ModuleId[]
  /**
   * Absent for the pages of a business. "both" are open in the personal space too. "any" belong to the user or
   * differ by space: they are refused nowhere, but a link does not lead to them out of the personal space.
   */
  readonly space?: 'personal' | 'both' | 'any'
  /**
   * It is not unique and must not serve as a key: '/expenses/schedules' and
   * '/expenses/schedule/[id]' have the same title, and so have '/style/[id]' and '/variants'. To
   * tell two pages apart, compare `path`.
   */
  readonly title: string
  /**
   * The rows with an `account` group have one, but the type does not demand it, so a new row with
   * a group and no icon still compiles. Some pages outside the account tab have one too, such as
   * '/new', '/collect' and '/shift'. In a table where no row has an icon, as in `COMING_PAGES`,
   * there is nothing to infer `Icon` from and it falls back to `string`; the exact names are kept
   * for the rows of `PAGES` only.
   */
  readonly icon?: Icon
  /**
   * Its group on the account tab, which lists the pages in this order, each with its hint. The last two are the
   * personal space's.
   */
  readonly account?: AccountGroup | readonly AccountGroup[]
  /**
   * It can be missing even where `account` is set, as for '/personal/name' and '/settings/backup',
   * so whatever draws the list has to allow for undefined. A page in two groups has a single hint
   * for both, which therefore has to fit the business and the personal space alike.
   */
  readonly hint?: string
  /** It opens the record that a link such as "/invoice?id=…" names. */
  readonly opensLinks?: true
  /** Whoever opens it begins to write in the books, and had better be in the business that he means. */
  readonly startsWork?: true
  /**
   * It stands apart from `can`: '/home' is for 'everybody' and still lacks this flag, so
   * "everybody" alone does not mean a visitor who has not signed in. It is apart from `newcomer`
   * as well. '/support' has this one without the other, '/setup' has `newcomer` without this one,
   * and '/welcome' has both. A new page on the way to signing in needs each flag considered by
   * itself.
   */
  readonly signedOut?: true
  /** On the newcomer's road, where he is not yet held up to confirm his phone. */
  readonly newcomer?: true
  /** It is about the user alone, and open to him also while no business employs him. */
  readonly ownAccount?: true
  /** How it comes up, where it is not simply pushed. */
  readonly stack?: {
    /**
     * '/new' uses 'modal' and '/walkthrough/[id]' uses 'fullScreenModal'. The union holds just the
     * values that rows use, so another way of coming up has to be added here before a row can name
     * it. A page without this key is not a modal, even if its `stack` sets something else, as
     * '/pos' does.
     */
    readonly presentation?: 'modal' | 'fullScreenModal'
    /**
     * It can be combined with the other keys: '/setup' fades in and also turns the gesture off.
     * Most rows leave it out and so keep whatever animation the stack has by default; writing that
     * default into a row is neither needed nor possible with this type.
     */
    readonly animation?: 'fade'
    /**
     * Set for '/setup' and '/pos', which a stray swipe would otherwise close in the middle of the
     * work. Only `false` can be written, since leaving the key out already keeps the gesture. It
     * speaks of the gesture alone: any other way back from these pages has to be handled by the
     * page itself.
     */
    readonly gestureEnabled?: false
  }
}

/** Keeps the paths and icons as literal types, so that a wrong one does not compile where it is used. */
function table<Path extends `/${string}`, Icon extends string>(rows: readonly Row<Path, Icon>[]) {
  // Nothing happens at run time: the same array comes back, neither copied, checked nor frozen.
  // The work is done by inference. Rows with '/a' and '/b' give `Path` as '/a' | '/b', and a path
  // without its leading slash is refused. Unlike `as const`, all rows share one `Row` type, so an
  // optional field such as `module` can be read from any row, also from one that does not set it.
  // Two rows with the same path do compile, so keep paths unique by hand.
  return rows
}

// biome-ignore format: one page to a row
export const PAGES = table([
  { path: '/', can: 'everybody', space: 'any', title: 'البداية', signedOut: true },
  { path: '/home', can: 'everybody', space: 'both', title: 'الرئيسية' },
  { path: '/invoices', can: 'everybody', space: 'any', title: 'الحركات' },
  { path: '/customers', can: 'everybody', space: 'any', title: 'الزبائن' },
  { path: '/account', can: 'everybody', space: 'both', title: 'حسابي' },
  { path: '/create', can: 'everybody', space: 'any', title: 'إضافة' },

  { path: '/welcome', can: 'everybody', space: 'any', title: 'أهلًا بك', signedOut: true, newcomer: true, stack: { animation: 'fade' } },
  { path: '/signin', can: 'everybody', space: 'any', title: 'تسجيل الدخول', signedOut: true, newcomer: true, stack: { animation: 'fade' } },
  { path: '/join', can: 'everybody', space: 'any', title: 'الانضمام إلى فريق', signedOut: true, newcomer: true },
  { path: '/business-type', can: 'everybody', title: 'نوع النشاط', signedOut: true, newcomer: true, stack: { animation: 'fade' } },
  { path: '/setup', can: 'everybody', title: 'تجهيز النشاط', newcomer: true, stack: { animation: 'fade', gestureEnabled: false } },
  { path: '/start-business', can: 'everybody', space: 'any', title: 'نشاط جديد' },
  { path: '/support', can: 'everybody', space: 'both', title: 'الدعم', signedOut: true },
  { path: '/walkthroughs', can: 'everybody', title: 'شروحات بالفيديو' },
  { path: '/walkthrough/[id]', can: 'everybody', title: 'شرح', stack: { presentation: 'fullScreenModal' } },
  { path: '/d', can: 'everybody', space: 'any', title: 'مستند', signedOut: true },
  { path: '/demo', can: 'everybody', space: 'any', title: 'النسخة التجريبية', signedOut: true },

  { path: '/new', can: 'sell', title: 'فاتورة جديدة', icon: 'document-add', startsWork: true, stack: { presentation: 'modal' } },
  { path: '/invoice/[id]', can: 'everybody', title: 'فاتورة', opensLinks: true },
  { path: '/return', can: 'returnSales', title: 'راجع' },
  { path: '/documents', can: 'everybody', title: 'المستندات', icon: 'documents', account: 'books', hint: 'كل فاتورة وإيصال وسند، برقمه' },
  { path: '/voucher/[kind]/[id]', can: 'everybody', title: 'إيصال' },

  { path: '/customer/[id]', can: 'everybody', title: 'حساب الزبون', opensLinks: true },
  { path: '/suppliers', can: 'manageExpenses', title: 'المورّدون' },
  { path: '/supplier/[id]', can: 'manageExpenses', title: 'المورّد', opensLinks: true },
  { path: '/collect', can: ['closeAccounts', 'managePayments'], title: 'قبض دفعة', icon: 'hand-money' },
  { path: '/collections', can: 'closeAccounts', module: 'collections', title: 'التحصيل', icon: 'hand-money', account: 'books', hint: 'من عليه دين، الأقدم أولًا' },
  { path: '/statement/[id]', can: 'everybody', title: 'كشف حساب' },
  { path: '/closing/[id]', can: 'closeAccounts', title: 'فاتورة نهائية', opensLinks: true },
  { path: '/closing/new/[id]', can: 'inherited', title: 'فاتورة نهائية' },
  { path: '/cheques', can: 'closeAccounts', title: 'الصكوك', icon: 'card', account: 'books', hint: 'ما لك وما عليك، ومتى يستحق' },

  { path: '/products', can: 'inherited', title: 'الأصناف', icon: 'box', account: 'books', hint: 'الأسعار والكميات، وما قارب على النفاد' },
  { path: '/product', can: 'manageCatalogue', title: 'الأصناف والمخزون', startsWork: true },
  { path: '/product/[id]', can: 'inherited', title: 'صنف', opensLinks: true },
  { path: '/product/edit/[id]', can: 'inherited', title: 'تعديل صنف' },
  { path: '/products/merge', can: 'inherited', title: 'دمج صنفين' },
  { path: '/variants', can: 'manageCatalogue', module: 'variants', title: 'المقاسات والألوان', icon: 'tag-price' },
  { path: '/style/[id]', can: 'manageCatalogue', title: 'المقاسات والألوان' },
  { path: '/size-run', can: 'manageCatalogue', title: 'استلام بالمقاسات' },
  { path: '/labels/[id]', can: 'manageCatalogue', title: 'ملصقات الباركود' },
  { path: '/purchase', can: 'manageCatalogue', title: 'فاتورة شراء', startsWork: true },
  { path: '/purchases', can: ['seeReports', 'seeCost'], module: 'purchases', title: 'فواتير الشراء', icon: 'delivery', account: 'books', hint: 'ما اشتريته، وما بقي منه على الحساب', opensLinks: true },
  { path: '/purchase-return', can: 'manageCatalogue', title: 'راجع للمورّد' },
  { path: '/expiry', can: 'manageCatalogue', title: 'قارب على الانتهاء' },
  { path: '/stocktake', can: 'manageCatalogue', module: 'stock', title: 'الجرد', icon: 'clipboard-list', account: 'books', hint: 'عُدّ الرفوف، وصحّح كميات الدفتر' },
  { path: '/promotions', can: 'manageCatalogue', module: 'promotions', title: 'التخفيضات', icon: 'tag-price', account: 'books', hint: 'نسبة على موسم أو تصنيف، لأيام تختارها' },
  { path: '/price-lists', can: 'manageCatalogue', module: 'priceTiers', title: 'قوائم الأسعار', icon: 'tag-price', account: 'books', hint: 'سعر لكل فئة من الزبائن، وأسعار خاصة لبعضهم' },
  { path: '/price-lists/[id]', can: 'inherited', title: 'قائمة أسعار' },
  { path: '/menu', can: 'manageCatalogue', module: 'menu', title: 'المنيو', icon: 'notebook-bookmark', account: 'books', hint: 'الأحجام والإضافات، وما نفد اليوم' },
  { path: '/menu/[id]', can: 'inherited', title: 'المنيو' },
  { path: '/menu/group', can: 'inherited', title: 'مجموعة اختيارات' },

  { path: '/pos', can: 'sell', module: 'pos', title: 'نقطة البيع', icon: 'cart-large-2', startsWork: true, stack: { gestureEnabled: false } },
  { path: '/shift', can: 'everybody', module: 'pos', title: 'الوردية', icon: 'safe-square' },
  { path: '/kitchen', can: 'sell', module: 'kitchen', title: 'المطبخ', icon: 'chef-hat', account: 'books', hint: 'ما طُلب ولم يُحضّر بعد، الأقدم أولًا' },
  { path: '/delivery', can: 'sell', module: 'delivery', title: 'التوصيل', icon: 'delivery', account: 'books', hint: 'الطلبات التي تنتظر، وما مع كل سائق من نقد' },

  { path: '/rep-day', can: 'sell', module: 'salesReps', title: 'يوم المندوب', icon: 'delivery', account: 'books', hint: 'خط اليوم، وما بعته وحصّلته، وحمولة السيارة' },
  { path: '/reps', can: 'seeReports', module: 'salesReps', title: 'المندوبون', icon: 'user-rounded', account: 'books', hint: 'مبيعات كل مندوب، والنقدية التي معه' },
  { path: '/routes', can: 'manageSettings', module: 'salesReps', title: 'خطوط التوزيع', icon: 'flag', account: 'books', hint: 'أيام الزيارة، والمندوب، وترتيب الزبائن' },
  { path: '/routes/[id]', can: 'inherited', title: 'خط التوزيع' },

  { path: '/expenses', can: 'recordExpenses', title: 'المصروفات', icon: 'wallet-money', account: 'books', hint: 'ما تدفعه من الصندوق والمصرف' },
  { path: '/expenses/categories', can: 'manageExpenses', title: 'أنواع المصروفات' },
  { path: '/expenses/schedules', can: 'manageExpenses', title: 'المصروفات الدورية' },
  { path: '/expenses/schedule/[id]', can: 'manageExpenses', title: 'المصروفات الدورية' },

  { path: '/projects', can: 'closeAccounts', module: 'projects', title: 'المشاريع', icon: 'folder', account: 'books', hint: 'عقد كل مشروع، وما صرفت عليه وربحته' },
  { path: '/project/[id]', can: 'closeAccounts', title: 'مشروع', opensLinks: true },
  { path: '/project/new/[id]', can: 'sell', title: 'مشروع جديد' },
  { path: '/period-close', can: 'seeReports', module: 'projects', title: 'تقرير إغلاق الفترة', icon: 'pie-chart-2', account: 'books', hint: 'ما استلمته وصرفته وربحته، لكل مشروع' },
  { path: '/labour', can: 'closeAccounts', module: 'dailyLabour', title: 'اليومية', icon: 'user-hand-up', account: 'books', hint: 'من حضر من عمال اليومية، وما بقي لهم' },
  { path: '/sites', can: 'siteWork', module: 'projects', title: 'مواقعي', icon: 'buildings-2', account: 'books', hint: 'العهدة التي في يدك، وما صرفته منها' },
  { path: '/equipment', can: 'closeAccounts', module: 'equipment', title: 'المعدات', icon: 'toolbox', account: 'books', hint: 'أيام كل معدة على مشاريعك، وإيجارها وصيانتها' },
  { path: '/machine/[id]', can: 'closeAccounts', title: 'المعدة', opensLinks: true },
  { path: '/subclaim/[id]', can: 'manageExpenses', title: 'مستخلص مقاول فرعي' },
  { path: '/site-issue/[id]', can: 'closeAccounts', title: 'إذن صرف مواد' },
  { path: '/fund/[id]', can: 'closeAccounts', title: 'كشف العهدة' },
  { path: '/staff-custody', can: 'manageExpenses', module: 'projects', title: 'عهدة الموظفين', icon: 'wallet', account: 'books', hint: 'ما في يد كل موظف من مال الشركة' },
  { path: '/staff-custody/[id]', can: 'inherited', title: 'عهدة الموظفين' },
  { path: '/site-diary/[project]', can: 'siteWork', title: 'يوميات الموقع' },

  { path: '/rentals', can: 'closeAccounts', module: 'rentals', title: 'العقارات', icon: 'home-smile', account: 'books', hint: 'وحداتك وعقودها، ومن تأخر إيجاره' },
  { path: '/property/[id]', can: 'closeAccounts', title: 'العقار' },
  { path: '/lease/[id]', can: 'closeAccounts', title: 'عقد الإيجار' },
  { path: '/lease/new', can: 'inherited', title: 'عقد إيجار جديد' },
  { path: '/lease-paper/[id]', can: 'closeAccounts', title: 'ملخص عقد إيجار' },

  { path: '/subscriptions', can: 'sell', module: 'memberships', title: 'الاشتراكات', icon: 'ticket', account: 'books', hint: 'مشتركوك وخططهم، ومن ينتهي اشتراكه قريبًا' },
  { path: '/subscriptions/new', can: 'inherited', title: 'اشتراك جديد' },
  { path: '/subscriptions/plans', can: 'manageCatalogue', title: 'خطط الاشتراك' },
  { path: '/checkin', can: 'sell', module: 'memberships', title: 'تسجيل الحضور', icon: 'user-check-rounded', account: 'books', hint: 'من يدخل الآن، وهل اشتراكه سارٍ' },

  { path: '/repairs', can: 'sell', module: 'repairs', title: 'الصيانة', icon: 'toolbox', account: 'books', hint: 'أجهزة الزبائن عندك، وإلى أين وصل كل منها' },
  { path: '/repair/[id]', can: 'sell', title: 'تذكرة صيانة', opensLinks: true },
  { path: '/devices', can: 'closeAccounts', module: 'serials', title: 'الأجهزة', icon: 'smartphone-2', account: 'books', hint: 'أين كل جهاز برقمه، وإلى متى ضمانه' },

  { path: '/accounting', can: ['seeReports', 'seeCost'], title: 'الحسابات', icon: 'calculator', account: 'books', hint: 'ربحك وخسارتك، وما تملكه وما عليك' },
  { path: '/ledger', can: 'seeReports', title: 'دفتر الأستاذ' },
  { path: '/ledger/[accountId]', can: 'inherited', title: 'دفتر الأستاذ' },
  { path: '/adjust', can: 'seeReports', title: 'قيود التسوية' },
  { path: '/transfer', can: 'seeReports', title: 'تحويل بين الحسابات' },
  { path: '/staff', can: 'manageExpenses', module: 'staff', title: 'الموظفون', icon: 'user-id', account: 'books', hint: 'الرواتب والسلف، لكل موظف' },
  { path: '/employee/[id]', can: 'manageExpenses', title: 'الموظف', opensLinks: true },

  { path: '/settle', can: 'seeReports', title: 'مستحقات البطاقات' },
  { path: '/settle/pick', can: 'inherited', title: 'اختر المبيعات' },
  { path: '/reports', can: 'seeReports', title: 'التقارير', icon: 'chart-2', account: 'books', hint: 'مبيعاتك وربحك، وكل تقرير بأيامه' },
  { path: '/reports/[kind]', can: 'inherited', title: 'تقرير' },
  { path: '/reports-costs', can: ['seeReports', 'seeCost'], title: 'أضف التكلفة' },
  { path: '/channels', can: 'seeReports', title: 'المبيعات حسب نوع الطلب' },

  { path: '/attachments', can: 'everybody', space: 'both', title: 'المرفقات', icon: 'paperclip', account: 'books', hint: 'صور الفواتير والإيصالات والملفات' },

  { path: '/attendance', can: 'manageExpenses', module: 'attendance', title: 'الحضور والدوام', icon: 'clock-circle', account: 'books', hint: 'من حضر ومن تأخر ومن غاب' },
  { path: '/attendance/[employeeId]', can: 'inherited', title: 'الحضور والدوام' },
  { path: '/attendance/schedules', can: 'manageExpenses', title: 'جداول الدوام' },
  { path: '/attendance/schedule/[id]', can: 'inherited', title: 'جدول الدوام' },
  { path: '/attendance/settings', can: 'manageExpenses', title: 'إعدادات الحضور' },
  { path: '/attendance/devices', can: 'manageExpenses', title: 'أجهزة البصمة' },

  { path: '/activity', can: 'seeActivity', title: 'سجل النشاط', icon: 'history', account: 'books', hint: 'من أضاف وعدّل وحذف' },
  { path: '/trash', can: 'closeAccounts', title: 'سلة المحذوفات', icon: 'trash-bin-trash', account: 'books', hint: 'استعد ما حُذف خطأً' },
  { path: '/delete-many', can: 'closeAccounts', title: 'حذف عدة مستندات' },

  { path: '/personal/record', can: 'everybody', space: 'personal', title: 'حركة' },
  { path: '/personal/records', can: 'everybody', space: 'personal', title: 'الحركات' },
  { path: '/personal/accounts', can: 'everybody', space: 'personal', title: 'الحسابات' },
  { path: '/personal/account/[id]', can: 'everybody', space: 'personal', title: 'الحساب' },
  { path: '/personal/account-form', can: 'everybody', space: 'personal', title: 'حساب' },
  { path: '/personal/loan-new', can: 'everybody', space: 'personal', title: 'سلفة جديدة' },
  { path: '/personal/loan', can: 'everybody', space: 'personal', title: 'السلفة' },
  { path: '/personal/repay', can: 'everybody', space: 'personal', title: 'ردّ سلفة' },
  { path: '/personal/person', can: 'everybody', space: 'personal', title: 'الشخص' },
  { path: '/personal/bills/form', can: 'everybody', space: 'personal', title: 'فاتورة متكررة' },
  { path: '/personal/goals/form', can: 'everybody', space: 'personal', title: 'هدف ادخار' },
  { path: '/personal/budgets', can: 'everybody', space: 'personal', title: 'الميزانية', icon: 'pie-chart-2', account: 'wallet', hint: 'سقف شهري لكل تصنيف، وما بقي منه' },
  { path: '/personal/bills', can: 'everybody', space: 'personal', title: 'الفواتير المتكررة', icon: 'calendar-date', account: 'wallet', hint: 'الإيجار والاشتراكات، و«ادفع» في موعدها' },
  { path: '/personal/goals', can: 'everybody', space: 'personal', title: 'أهداف الادخار', icon: 'safe-square', account: 'wallet', hint: 'الحصّالة، وكم تضع كل شهر' },
  { path: '/personal/debts', can: 'everybody', space: 'personal', title: 'الديون', icon: 'hand-money', account: 'wallet', hint: 'ما لك عند الناس وما عليك لهم' },
  { path: '/personal/reports', can: 'everybody', space: 'personal', title: 'التقارير', icon: 'chart-2', account: 'wallet', hint: 'أين ذهب المال، وشهر بشهر، وصافي ما تملك' },
  { path: '/personal/rates', can: 'everybody', space: 'personal', title: 'أسعار الصرف', icon: 'dollar', account: 'wallet', hint: 'سعر كل عملة بتاريخه، والعملة الأساسية' },
  { path: '/personal/categories', can: 'everybody', space: 'personal', title: 'التصنيفات', icon: 'clipboard-list', account: 'wallet', hint: 'ما يُصنَّف تحته المصروف والدخل' },
  { path: '/personal/name', can: 'everybody', space: 'personal', title: 'الاسم', icon: 'pen-new-square', account: 'space' },
  { path: '/wallet-intro', can: 'everybody', space: 'any', title: 'محفظتي', stack: { animation: 'fade' } },

  { path: '/settings', can: 'everybody', space: 'both', title: 'الإعدادات' },
  { path: '/settings/shop', can: 'manageSettings', space: 'both', title: 'بيانات المحل', icon: 'shop-2', account: 'business', hint: 'الاسم والشعار والهاتف، ونوع النشاط' },
  { path: '/team', can: 'everybody', title: 'الفريق', icon: 'users-group-rounded', account: 'business', hint: 'من يعمل معك، ورموز الدعوة' },
  { path: '/permissions', can: 'manageMembers', title: 'الصلاحيات' },
  { path: '/settings/numbering', can: 'manageSettings', title: 'العملة والترقيم', icon: 'dollar', account: 'business', hint: 'الكسور والضريبة ورقم الفاتورة التالية' },
  { path: '/settings/payment', can: 'manageSettings', title: 'طرق الدفع', icon: 'wallet-money', account: 'business', hint: 'النقد والبطاقة والتحويل' },
  { path: '/settings/accounts', can: 'seeReports', title: 'دليل الحسابات' },
  { path: '/settings/sale-tags', can: 'manageSettings', title: 'الوسوم', icon: 'tag-price', account: 'business', hint: 'علامات ملوّنة تضعها على فواتيرك' },
  { path: '/settings/pos', can: 'sell', module: 'pos', title: 'نقطة البيع', icon: 'cart-large-2', account: 'business', hint: 'الورديات، وحدود الموافقة، ورمز المدير' },
  { path: '/settings/kitchen', can: 'manageSettings', module: 'kitchen', title: 'المطبخ والطباعة', icon: 'chef-hat', account: 'business', hint: 'أقسام المطبخ، وما يطبعه كل جهاز' },
  { path: '/settings/delivery', can: 'manageSettings', module: ['delivery', 'deliveryApps'], title: 'التوصيل والتطبيقات', icon: 'delivery', account: 'business', hint: 'المناطق ورسومها، والسائقون، وعمولة كل تطبيق' },
  { path: '/settings/documents', can: 'manageSettings', title: 'تصميم المستندات', icon: 'palette', account: 'business', hint: 'الشعار والشكل واللون، والشروط' },
  { path: '/settings/documents/pads', can: 'inherited', title: 'الورق المطبوع مسبقًا' },
  { path: '/settings/stamps', can: 'manageSettings', title: 'الختم والتوقيع', icon: 'check-circle', account: 'business', hint: 'يُطبعان على مستنداتك تلقائيًا' },
  { path: '/settings/stamp/new', can: 'manageSettings', title: 'الختم والتوقيع' },
  { path: '/settings/stamp/[id]', can: 'manageSettings', title: 'الختم والتوقيع' },
  { path: '/settings/printing', can: 'everybody', title: 'الطباعة' },
  { path: '/settings/whatsapp', can: 'manageSettings', title: 'رسائل واتساب', icon: 'chat-round-line', account: 'business', hint: 'ما يُرسل إلى زبائنك، ومتى يُذكَّرون' },
  { path: '/settings/import', can: 'manageSettings', title: 'الاستيراد من ملف', icon: 'import', account: 'business', hint: 'زبائنك وأصنافك وفواتيرك من جداولك القديمة', startsWork: true },
  { path: '/settings/migrate', can: 'manageSettings', title: 'الانتقال من نظام قديم', icon: 'history', account: 'business', hint: 'أرصدتك وبضاعتك ومبيعاتك من دفاترك السابقة', startsWork: true },
  { path: '/settings/opening', can: 'manageSettings', title: 'بداية الدفاتر وإقفالها', icon: 'flag', account: 'business', hint: 'ما كان معك يوم بدأت، وحتى أي يوم أُقفلت الفترة' },
  { path: '/settings/export', can: 'seeReports', title: 'التصدير إلى Excel', icon: 'export', account: 'business', hint: 'دفاترك في ملف تفتحه على الحاسوب' },
  { path: '/settings/backup', can: ['manageSettings', 'manageExpenses', 'seeCost'], space: 'both', title: 'النسخة الاحتياطية', icon: 'shield-check', account: ['business', 'space'] },
  { path: '/settings/data', can: 'wipeLedger', space: 'both', title: 'الاستعادة والحذف', icon: 'trash-bin-trash', account: 'business', hint: 'إفراغ الدفتر كله' },
  { path: '/settings/delete-business', can: 'wipeLedger', space: 'both', title: 'حذف النشاط', icon: 'archive', account: 'space', hint: 'حذف «محفظتي» وكل ما فيها نهائيًا' },
  { path: '/settings/reminders', can: 'everybody', space: 'both', title: 'التذكيرات' },
  { path: '/settings/profile', can: 'everybody', space: 'any', title: 'ملفي الشخصي', ownAccount: true },
  { path: '/settings/close-account', can: 'everybody', space: 'both', title: 'إغلاق الحساب', ownAccount: true },
])

/**
 * Pages that are still to be built. A link, a reminder or a tile may name them already, so their rights hold from
 * the start. Whoever builds one moves its row up, with the path of its file.
 */
// biome-ignore format: one page to a row
export const COMING_PAGES = table([
  { path: '/more', can: 'everybody', space: 'both', title: 'المزيد' },
  { path: '/notifications', can: 'everybody', space: 'both', title: 'الإشعارات' },
  { path: '/support-access', can: 'everybody', space: 'both', title: 'وصول الدعم' },
  { path: '/ruzmal', can: 'everybody', space: 'both', title: 'رزمال' },
  { path: '/ruzmal-profile', can: 'everybody', space: 'any', title: 'رزمال' },

  { path: '/settings/appearance', can: 'everybody', space: 'both', title: 'المظهر' },
  { path: '/settings/privacy', can: 'everybody', space: 'both', title: 'الخصوصية' },
])

/**
 * It is derived from the table, so a new row adds its path and icon to the unions without an edit
 * here, and a removed row makes the places that still name its path fail to compile. The pages of
 * `COMING_PAGES` are not part of it. Since all rows share one type, comparing `path` tells the
 * compiler nothing about the other fields: after a check for '/pos', `module` may still be
 * undefined as far as it knows.
 */
export type Page = (typeof PAGES)[number]

/** Also those that are still to be built. */
export const NAMED_PAGES = [...PAGES, ...COMING_PAGES]

/** What the addresses of a page begin with: "/invoice" for "/invoice/[id]". */
export function addressOf(path: string): string {
  // The limit of 1 keeps just the text before the first "/[", so '/voucher/[kind]/[id]' gives
  // "/voucher", '/closing/new/[id]' gives "/closing/new", and '/home' comes back whole. The result
  // is not a key: '/product' and '/product/[id]' both give "/product". Nor is a bare `startsWith`
  // on it enough to find a page, because "/customers" begins with "/customer" too. `split` gives
  // at least one piece here, so `?? path` only satisfies the type of an indexed read.
  return path.split('/[', 1)[0] ?? path
}

/** Whether a link that came from outside stays in the app. The router would follow "//…" to another site. */
export function isOwnLink(link: unknown): link is `/${string}` {
  return typeof link === 'string' && /^\/(?![/\\])/.test(link)
}

/**
 * Built once when the module loads, so later lookups need not walk the table. The key type is
 * widened to `string` on purpose of use: with the exact paths as keys, `pageAt` could not look up
 * an arbitrary string without a cast. Keys are the patterns as written in the rows, brackets
 * included. If two rows had the same path, the later one would silently replace the earlier.
 */
const byPath = new Map<string, Page>(PAGES.map((page) => [page.path, page]))

/** Whether a business with these modules is offered the page. */
export function isAmongModules({ module }: Pick<Page, 'module'>, modules: readonly ModuleId[]): boolean {
  // A page without `module` is offered to every business, even one with an empty list. Wrapping
  // and flattening turns a single id and a list into the same shape, and one match is enough: with
  // only 'deliveryApps', '/settings/delivery' is offered, because it names ['delivery',
  // 'deliveryApps'], but '/delivery' is not. An empty list in a row would hide the page from all,
  // as `some` finds nothing in it. Neither `can` nor `space` is looked at, so a true here is not
  // yet leave to open the page.
  return !module || [module].flat().some((id) => modules.includes(id))
}

/** Nothing for a page that is still to be built. */
export function pageAt(path: string): Page | undefined {
  // The match is exact and on the pattern, not on an address: '/invoice/[id]' is found, while
  // "/invoice", "/invoice/5" and "/home?tab=1" give undefined. A caller that holds a real link
  // must first bring it to the path of a row. Undefined also stands for a path that no table
  // knows, so it should not be read as a page without restrictions.
  return byPath.get(path)
}
