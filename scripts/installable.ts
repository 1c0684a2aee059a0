import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import sharp from 'sharp'
import type { Plugin } from 'vite'
import { VitePWA } from 'vite-plugin-pwa'

/** Phones cut their own shape out of a maskable icon, so its ground reaches the edges. */
const icons = [
  { src: 'icon-192.png', size: 192, purpose: 'any' },
  { src: 'icon-512.png', size: 512, purpose: 'any' },
  { src: 'icon-full.png', size: 512, purpose: 'maskable' },
] as const

/**
 * Makes the client an app that phones install and start without a connection: manifest, icons and a service worker.
 * The worker knows only the client's own files; whatever the service answers passes it by.
 */
export function installable(): Plugin[] {
  const worker = VitePWA({
    // An installed window registers it, after its first page. A new worker waits until the app is closed.
    injectRegister: false,
    includeManifestIcons: false,
    manifest: {
      name: 'KestrovaERP',
      short_name: 'KestrovaERP',
      description: 'Business management for phones, tablets and desktops',
      display: 'standalone',
      theme_color: '#f1f4f5',
      background_color: '#f1f4f5',
      icons: icons.map(({ src, size, purpose }) => ({ src, sizes: `${size}x${size}`, type: 'image/png', purpose })),
    },
    workbox: {
      clientsClaim: true,
      // Browsers that can run the client need nothing rewritten.
      babelPresetEnvTargets: ['chrome >= 110', 'safari >= 16'],
      inlineWorkboxRuntime: true,
      navigateFallback: null,
      globPatterns: ['index.html', 'assets/*.{js,css,svg}'],
      // Like fonts and the scanner's reader, these heavy ones are kept only once they were used.
      // The simulated phone is there for demos only.
      globIgnores: ['assets/{pdf,face}Worker-*', 'assets/simulatedDevice-*'],
      // Only at its short address does the service write its settings into the start page.
      manifestTransforms: [
        (files) => ({ manifest: files.map((file) => (file.url === 'index.html' ? { ...file, url: './' } : file)) }),
      ],
      // These functions are copied into the worker, so they can share nothing.
      runtimeCaching: [
        {
          urlPattern: ({ url }) => url.href.startsWith(new URL('assets/', location.href).href),
          handler: 'CacheFirst',
          options: { cacheName: 'used-files', expiration: { maxEntries: 200 } },
        },
        {
          urlPattern: ({ url }) => url.href.startsWith(new URL('translations/', location.href).href),
          handler: 'StaleWhileRevalidate',
          options: { cacheName: 'used-texts' },
        },
      ],
    },
  })
  return [drawIcons(), ...worker]
}

function drawIcons(): Plugin {
  return {
    name: 'icons',
    apply: 'build',
    transformIndexHtml: () => [
      { tag: 'link', attrs: { rel: 'apple-touch-icon', href: './icon-full.png' }, injectTo: 'head' },
    ],
    async generateBundle() {
      const logo = readFileSync(join(import.meta.dirname, '../client/images/logo.svg'), 'utf8')
      for (const { src, size, purpose } of icons) {
        const drawing = Buffer.from(purpose === 'maskable' ? logo.replace(/ rx="\d+"/, '') : logo)
        const edge = purpose === 'maskable' ? size / 8 : 0
        const source = await sharp(drawing, { density: 2400 })
          .resize(size - 2 * edge)
          .extend({ top: edge, bottom: edge, left: edge, right: edge, extendWith: 'copy' })
          .png()
          .toBuffer()
        this.emitFile({ type: 'asset', fileName: src, source })
      }
    },
  }
}
