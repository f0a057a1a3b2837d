import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import { schoolNextDoor } from './school/plugin.ts'

export default defineConfig({
  plugins: [
    vue({ template: { compilerOptions: { isCustomElement: (tag) => tag === 'ion-nav' } } }),
    schoolNextDoor(),
  ],
  server: { host: '127.0.0.1' }, // cookies reach the school's ports only from this name
  preview: { host: '127.0.0.1' },
  build: { target: 'es2022', chunkSizeWarningLimit: 600 },
  test: { include: ['src/**/*.test.ts', 'school/**/*.test.ts'] },
})
