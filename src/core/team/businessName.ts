/** What a business may be called, and how many of them one person may own. */

export const BUSINESS_NAME_MAX = 80

export const MAX_OWNED_BUSINESSES = 10

/** Why a business may not have this name, or null. */
export function businessNameProblem(name: string): string | null {
  const { length } = name.trim()
  if (length === 0) return 'اكتب اسم النشاط.'
  if (length > BUSINESS_NAME_MAX) return `الاسم أطول من ${BUSINESS_NAME_MAX} حرفًا.`
  return null
}
