import { defineConfig } from '@playwright/test'
import journeys from './playwright.config'

// `npm run bench`. Benchmarks are not part of `npm test`, which must not fail because a machine is busy.
export default defineConfig({
  ...journeys,
  testMatch: '*.bench.ts',
  workers: 1,
  retries: 0,
  timeout: 240_000,
})
