/** What a member finds in place of the reports when he may not see them. */
export const REPORTS_LOCKED = {
  icon: 'lock',
  title: 'هذه الشاشة ليست ضمن صلاحياتك',
  body: 'التقارير لمن يملك صلاحية رؤيتها.',
} as const
