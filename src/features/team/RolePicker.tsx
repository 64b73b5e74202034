/*
 * Offers the staff roles that the caller allows, and works out which of them to start from. The
 * picker keeps no state of its own: the chosen role comes in as a prop and goes out again through
 * onChange.
 */
import { SHOP_ROLES, type ShopRole, type StaffRole } from '@/core/team/membership'
import { Picker } from '@/ui/pickers/Picker'

type RolePickerProps = {
  /** Those that the user may give. */
  roles: readonly StaffRole[]
  /**
   * May be the owner's role, which is no option here, so the picker then shows nothing chosen.
   */
  value: ShopRole
  onChange: (role: StaffRole) => void
  label?: string
  hint?: string
}

/** Most people who are brought in are brought in to sell. */
export function likeliestRole(roles: readonly StaffRole[]): StaffRole {
  // Given ['partner', 'engineer'] it answers 'partner'; given an empty list it still answers
  // 'cashier', so the result is a role even when none may be given.
  return roles.includes('cashier') ? 'cashier' : (roles[0] ?? 'cashier')
}

export function RolePicker({ roles, value, onChange, label = 'الدور', hint }: RolePickerProps) {
  // Filtering the full list, rather than mapping the given one, keeps the options in the order of
  // SHOP_ROLES whatever order `roles` comes in.
  const options = SHOP_ROLES.filter((role) => roles.includes(role.value)).map((role) => ({
    value: role.value,
    label: role.label,
    detail: role.hint,
  }))
  return (
    <Picker
      label={label}
      title="ماذا يستطيع أن يفعل؟"
      hint={hint}
      options={options}
      value={value === 'owner' ? undefined : value}
      onChange={onChange}
    />
  )
}
