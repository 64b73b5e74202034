/** The router shows this while a screen's script is on its way (`metro.config.js`). Its own fallback is an empty page. */
export { Loading as SuspenseFallback } from '@/ui/page/Loading'
