import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

export default defineConfig({
  plugins: [react()],
  // The application shows these pages under its own address (BRONDAL_PAGE_SERVER), but hears of changes from here.
  server: { host: '127.0.0.1', port: 5173, strictPort: true, hmr: { host: '127.0.0.1', clientPort: 5173 } },
  // The pages run in a current Chromium only.
  build: { target: 'esnext' },
})
