import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

/** The page: served by the program itself, or by Vite's own server under `npm run dev`. */
export default defineConfig({
  plugins: [react()],
  publicDir: false,
  /** What the build's environment decides about the page, read there as `import.meta.env`. */
  envPrefix: 'VANDREL_PAGE_',
  build: {
    target: 'es2023',
    outDir: '../../dist/page',
    emptyOutDir: true,
    license: { fileName: 'licenses.md' },
    // The page's security policy admits no data: addresses for scripts and fonts.
    assetsInlineLimit: 0,
    chunkSizeWarningLimit: 2000, // the build tells what counts: the scripts of the start, packed
    // What the start needs comes in one file, however many pages share parts of it: each file costs a trip.
    rolldownOptions: { output: { codeSplitting: { groups: [{ name: 'start', tags: ['$initial'] }] } } },
  },
});
