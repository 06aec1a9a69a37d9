/** What others have made and we build on, in the order in which people read it. */
export const THIRD_PARTY = [
  {
    name: 'Node.js',
    copyright: 'Copyright © Node.js contributors',
    website: 'https://nodejs.org',
    license: 'MIT',
  },
  {
    name: 'Chromium',
    copyright: 'Copyright © The Chromium Authors',
    website: 'https://www.chromium.org',
    license: 'BSD-3-Clause',
  },
  {
    name: 'React',
    copyright: 'Copyright © Meta Platforms, Inc. and affiliates',
    website: 'https://react.dev',
    license: 'MIT',
  },
  {
    name: 'Vite',
    copyright: 'Copyright © VoidZero Inc. and Vite contributors',
    website: 'https://vite.dev',
    license: 'MIT',
  },
  {
    name: 'libopus / Opus',
    copyright: 'Copyright © Xiph.Org Foundation',
    website: 'https://opus-codec.org',
    license: 'BSD-3-Clause',
  },
] as const
