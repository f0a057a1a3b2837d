import vue from '@vitejs/plugin-vue'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import manifest from './package.json' with { type: 'json' }
import { schoolNextDoor } from './school/plugin.ts'
import { inlineIcons } from './tools/inlineIcons.js'
import { ionicPieces } from './tools/ionicPieces.js'
import { ownTexts } from './tools/ownTexts.js'
import { startChunks } from './tools/startChunks.js'

const { ios, androidWebView } = manifest.oldestSupported

/** Replaces every view with an empty component. The tests in `worlds` draw nothing, and there are hundreds of views. */
const withoutViews: Plugin = {
  name: 'without-views',
  enforce: 'pre',
  load: (id) => (id.endsWith('.vue') ? '<script>export default {}</script>' : undefined),
}

export default defineConfig({
  plugins: [
    vue({
      template: {
        compilerOptions: { isCustomElement: (tag) => tag === 'ion-nav', nodeTransforms: [ownTexts] },
        // On Windows, Vitest can't import a picture by an address such as /assets/img/logo.png.
        transformAssetUrls: { includeAbsolute: !process.env.VITEST },
      },
    }),
    ionicPieces(),
    inlineIcons(),
    schoolNextDoor(),
  ],
  server: { host: '127.0.0.1' }, // not `localhost`: the demo schools' cookies work only for a page on the same host
  preview: { host: '127.0.0.1' },
  build: {
    target: [`ios${ios}`, `chrome${androidWebView}`],
    chunkSizeWarningLimit: 600,
    // @ionic/core doesn't declare `sideEffects: false`; its unused code would be over half of the first download.
    rolldownOptions: {
      treeshake: { moduleSideEffects: [{ test: /@ionic\/(core|vue)\/.*\.js/, sideEffects: false }] },
      output: { codeSplitting: startChunks },
    },
  },
  test: {
    silent: 'passed-only',
    // Long timeouts, so that no test fails because the machine is busy.
    testTimeout: 60_000,
    expect: { poll: { timeout: 30_000 } },
    projects: [
      { extends: true, test: { name: 'units', include: ['{src,school}/**/*.test.ts', 'tools/*.test.ts'] } },
      {
        extends: true,
        plugins: [withoutViews],
        test: { name: 'worlds', include: ['worlds/**/*.test.ts'], isolate: false },
      },
    ],
  },
})
