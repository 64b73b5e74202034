/** An error of the database as the wire tells it. */
import { status } from '@grpc/grpc-js'

import { databaseErrorCode } from '@/platform/database/errorCode'

export function grpcStatusOf(error: unknown): { code: status; message: string } {
  const name = (databaseErrorCode(error) ?? 'internal').toUpperCase().replaceAll('-', '_')
  return { code: status[name as keyof typeof status], message: String(error) }
}
