export { CrashPage as ErrorBoundary } from '@/shell/CrashPage'
export { RootLayout as default } from '@/shell/RootLayout'
