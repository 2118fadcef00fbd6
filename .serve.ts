/*
 * Starts the bench server and prints the URL it reports.
 */
import { serve } from './scripts/bench/serve.ts'
const s = await serve()
console.log('URL', s.url)
