import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { promisify } from 'node:util'
import { brotliCompress, constants } from 'node:zlib'
import react from '@vitejs/plugin-react'
import { defineConfig, type Plugin } from 'vite'
import { groupScripts } from './scripts/groupScripts.ts'
import { installable } from './scripts/installable.ts'
import { themeVariables } from './scripts/themeVariables.ts'

/** On a busy machine the bundler would blame its plug-ins for the wait. */
const checks = { bundlerTimings: false }

export default defineConfig({
  root: 'client',
  base: './',
  plugins: [react(), translations(), usedIcons(), themeVariables(), installable(), compiledAhead(), compressed()],
  // The largest scripts, the PDF writer and the rich-text editor, are fetched only by those who use them.
  build: {
    outDir: '../dist',
    emptyOutDir: true,
    target: 'es2022',
    chunkSizeWarningLimit: 900,
    // The start page names no script that needs it.
    modulePreload: { polyfill: false },
    rolldownOptions: { checks, output: { codeSplitting: { groups: groupScripts() } } },
  },
  worker: { rolldownOptions: { checks } },
  server: {
    port: Number(process.env.CLIENT_PORT ?? 5173),
    proxy: Object.fromEntries(
      ['/api', '/public', '/oauth', '/Logout', '/pictures'].map((path) => [
        path,
        process.env.SERVICE_URL ?? 'http://127.0.0.1:8080',
      ]),
    ),
  },
})

/**
 * Offers the texts of client/translations at "translations/{lang}/{part}.json". Where the dictionary has written a part
 * of the same name (public/translations), its texts come first and those written by hand complete or replace them.
 */
function translations(): Plugin {
  const own = join(import.meta.dirname, 'client/translations')
  const generated = join(import.meta.dirname, 'client/public/translations')
  const read = (file: string): Record<string, string> => {
    try {
      return JSON.parse(readFileSync(file, 'utf8'))
    } catch (failure) {
      if ((failure as NodeJS.ErrnoException).code === 'ENOENT') return {}
      throw new Error(`${file}: ${(failure as Error).message}`)
    }
  }
  const textsOf = (part: string) => JSON.stringify({ ...read(join(generated, part)), ...read(join(own, part)) })
  return {
    name: 'translations',
    configureServer({ middlewares }) {
      middlewares.use('/translations', (request, response, next) => {
        const part = /^\/(\w+\/\w+\.json)$/.exec(request.url ?? '')?.[1]
        if (!part) return next()
        response.setHeader('Content-Type', 'application/json')
        response.end(textsOf(part))
      })
    },
    generateBundle() {
      for (const part of readdirSync(own, { recursive: true, encoding: 'utf8' })) {
        const fileName = `translations/${part.replaceAll('\\', '/')}`
        if (part.endsWith('.json')) this.emitFile({ type: 'asset', fileName, source: textsOf(part) })
      }
    },
  }
}

/**
 * Offers the drawings of the icons that the client's sources name as "virtual:used-icons". The component gallery shows
 * them all, and would otherwise share every icon's own module with the pages that use it.
 */
function usedIcons(): Plugin {
  const id = 'virtual:used-icons'
  const client = join(import.meta.dirname, 'client')
  const fileOf = (name: string) =>
    join(import.meta.dirname, 'node_modules/@tabler/icons-react/dist/esm/icons', `${name}.mjs`)
  return {
    name: 'used-icons',
    resolveId: (source) => (source === id ? `\0${id}` : undefined),
    async load(source) {
      if (source !== `\0${id}`) return undefined
      const sources = readdirSync(client, { recursive: true, encoding: 'utf8' }).filter((file) => /\.tsx?$/.test(file))
      const words = new Set(
        sources.flatMap((file) => readFileSync(join(client, file), 'utf8').match(/\bIcon[A-Z]\w*/g) ?? []),
      )
      const names = [...words].filter((word) => existsSync(fileOf(word))).toSorted()
      const drawings = await Promise.all(
        names.map(async (name) => [
          name.slice('Icon'.length),
          (await import(pathToFileURL(fileOf(name)).href)).__iconNode,
        ]),
      )
      return `export default ${JSON.stringify(Object.fromEntries(drawings))}`
    },
  }
}

/** Lets Chromium compile the first page's scripts whole while they load, beside the page's own thread. */
function compiledAhead(): Plugin {
  return {
    name: 'compiled-ahead',
    generateBundle: {
      // The hint counts only as a script's first line.
      order: 'post',
      handler(_, bundle) {
        for (const file of Object.values(bundle))
          if (file.type === 'chunk' && (file.isEntry || file.name === 'frame'))
            file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
      },
    },
  }
}

/**
 * Lays a compressed copy beside each file that gains by it, so that the service needn't compress it for every visitor.
 */
function compressed(): Plugin {
  const compress = promisify(brotliCompress)
  return {
    name: 'compressed',
    async writeBundle({ dir }, bundle) {
      const files = Object.values(bundle).map((file) => ({
        name: file.fileName,
        content: Buffer.from(file.type === 'chunk' ? file.code : file.source),
      }))
      const gaining = files.filter(({ name, content }) => /\.(js|css|json|svg)$/.test(name) && content.length > 1024)
      await Promise.all(
        gaining.map(async ({ name, content }) =>
          writeFile(
            join(dir!, `${name}.br`),
            await compress(content, { params: { [constants.BROTLI_PARAM_QUALITY]: 6 } }),
          ),
        ),
      )
    },
  }
}
