/** The seven kinds of record as the form offers them, and what it is called for each. */
import type { PfTxnKind } from '@/core/personal/transactions'
import { PfTile, type TileIcon } from '@/features/personal/pieces/PfTile'

type KindRow = {
  readonly kind: PfTxnKind
  readonly label: string
  readonly detail: string
  readonly icon: TileIcon
  /**
   * Read by position in `recordTitle`: the first for a new record, the second for one that is
   * edited.
   */
  readonly titles: readonly [created: string, edited: string]
}

/**
 * The order here is the order in which the form offers the kinds. The type does not demand a row
 * for each kind: one left out would compile, be missing from the options and get the general
 * title.
 */
const KIND_ROWS: readonly KindRow[] = [
  {
    kind: 'expense',
    label: 'صرفت',
    detail: 'دفعت ثمن شيء أو خدمة',
    icon: { id: 'bag-4', hue: 'orange' },
    titles: ['مصروف جديد', 'تعديل المصروف'],
  },
  {
    kind: 'income',
    label: 'وصلني مال',
    detail: 'مرتب، أجر عمل، هدية',
    icon: { id: 'hand-money', hue: 'teal' },
    titles: ['دخل جديد', 'تعديل الدخل'],
  },
  {
    kind: 'transfer',
    label: 'حوّلت بين حساباتي',
    detail: 'من المصرف إلى النقد مثلًا',
    icon: { id: 'card-transfer', hue: 'sky' },
    titles: ['تحويل بين حساباتك', 'تعديل التحويل'],
  },
  {
    kind: 'lend',
    label: 'سلّفت شخصًا',
    detail: 'أعطيته مالًا يردّه لك',
    icon: { id: 'user-hand-up', hue: 'pink' },
    titles: ['سلّفت شخصًا', 'تعديل السلفة'],
  },
  {
    kind: 'borrow',
    label: 'استلفت من شخص',
    detail: 'أخذت منه مالًا تردّه له',
    icon: { id: 'hand-shake', hue: 'indigo' },
    titles: ['استلفت من شخص', 'تعديل السلفة'],
  },
  {
    kind: 'collect',
    label: 'ردّ لي شخص سلفته',
    detail: 'استرجعت ما سلّفته',
    icon: { id: 'hand-money', hue: 'teal' },
    titles: ['ردّ لك شخص سلفته', 'تعديل الاسترجاع'],
  },
  {
    kind: 'repay',
    label: 'رددت لشخص سلفته',
    detail: 'سدّدت ما استلفته',
    icon: { id: 'card-send', hue: 'indigo' },
    titles: ['رددت سلفة', 'تعديل السداد'],
  },
]

/**
 * Built once when the module loads, so the tiles are shared by all who show the options. The
 * titles stay behind, as they depend on whether a record is edited.
 */
export const KIND_OPTIONS = KIND_ROWS.map(({ kind, label, detail, icon }) => ({
  value: kind,
  label,
  detail,
  leading: <PfTile icon={icon} size={32} />,
}))

/**
 * A kind without a row gets the general word for a movement instead of failing.
 */
export function recordTitle(kind: PfTxnKind, isEdit: boolean): string {
  return KIND_ROWS.find((row) => row.kind === kind)?.titles[isEdit ? 1 : 0] ?? 'حركة'
}
