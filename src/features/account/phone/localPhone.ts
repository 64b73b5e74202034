const LIBYAN_MOBILE = /^\+218(9\d{8})$/

/** A Libyan mobile number as it is written at home. Every other number stays as it is. */
export function localPhone(phone?: string | null): string {
  return (phone ?? '').replace(LIBYAN_MOBILE, '0$1')
}
