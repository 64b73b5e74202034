/** How storing a picture can fail: the photo of a record, a stamp, a signature. */

export const ASSET_ERRORS = {
  signed_out: 'انتهت الجلسة. سجّل الدخول ثم حاول مجددًا.',
  offline: 'لا يوجد اتصال. الصورة تُحفظ في حسابك، حاول مجددًا حين يعود الإنترنت.',
  too_large: 'الصورة أكبر من اللازم. فعّل «قص الفراغ» أو صوّر الختم وحده عن قرب.',
  rate_limited: 'محاولات كثيرة خلال وقت قصير. انتظر قليلًا ثم حاول مجددًا.',
  forbidden: 'صلاحيتك في هذا النشاط لا تسمح بحفظ الصور أو حذفها.',
  server: 'تعذّر الحفظ في حسابك. حاول مجددًا.',
} as const

export type AssetErrorCode = keyof typeof ASSET_ERRORS

/**
 * The code serves as the error's message too; the sentence to show comes from assetErrorMessage.
 */
export class AssetError extends Error {
  override readonly name = 'AssetError'

  constructor(readonly reason: AssetErrorCode) {
    super(reason)
  }
}

const OF_STATUS = new Map<number, AssetErrorCode>([
  [401, 'signed_out'],
  [403, 'forbidden'],
  [413, 'too_large'],
  [429, 'rate_limited'],
])

/**
 * A status outside the map, such as 500, becomes `server`. `offline` never comes from here, since
 * no status maps to it.
 */
export function assetFailureFor(status: number): AssetErrorCode {
  return OF_STATUS.get(status) ?? 'server'
}

/**
 * Errors of other classes get the server sentence, so their own message is not shown.
 */
export function assetErrorMessage(error: unknown): string {
  return ASSET_ERRORS[error instanceof AssetError ? error.reason : 'server']
}
