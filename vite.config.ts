import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

export default defineConfig({
  root: 'client',
  base: './',
  plugins: [react()],
  build: { outDir: '../dist', emptyOutDir: true, target: 'es2022' },
  server: {
    port: Number(process.env.CLIENT_PORT ?? 5173),
    proxy: Object.fromEntries(['/api', '/public', '/oauth', '/Logout', '/pictures'].map((path) => [path, process.env.SERVICE_URL ?? 'http://127.0.0.1:8080'])),
  },
})
