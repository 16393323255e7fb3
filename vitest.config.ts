import { playwright } from '@vitest/browser-playwright';
import { defineConfig, mergeConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';
import viteConfig from './vite.config.ts';
// @ts-expect-error plain JavaScript, so that the start scripts run before anything is installed
import { chromiumFlags, findChromium } from './tools/chromium.mjs';

const sources = '{core,tessera,plugins,lang,sandbox,tools}';

/** A fresh clone begins with the largest files; the random walks take longest, though their files are small. */
class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const sorted = await super.sort(files);
    const isWalk = ({ moduleId }: TestSpecification) => moduleId.includes('/random');
    return [...sorted.filter(isWalk), ...sorted.filter((file) => !isWalk(file))];
  }
}

export default mergeConfig(
  viteConfig,
  defineConfig({
    server: { port: undefined, strictPort: false },
    test: {
      // Many tests provoke errors on purpose.
      silent: 'passed-only',
      sequence: { sequencer: LongestFirst },
      // A hook that starts the app or a map may take as long as a test.
      hookTimeout: 480_000,
      // A busy machine may take more than the minute that is given to a browser's start.
      browser: { connectTimeout: 240_000 },
      projects: [
        {
          extends: true,
          test: {
            name: 'unit',
            environment: 'node',
            // A busy machine is no fault.
            testTimeout: 120_000,
            expect: { poll: { timeout: 60_000 } },
            include: [`${sources}/**/*.test.ts`],
            exclude: ['**/*.browser.test.ts'],
          },
        },
        {
          extends: true,
          test: {
            name: 'browser',
            include: [`${sources}/**/*.browser.test.ts`],
            setupFiles: ['tests/support/prepareBrowser.ts'],
            testTimeout: 90_000,
            expect: { poll: { timeout: 30_000 } },
            browser: {
              enabled: true,
              headless: true,
              screenshotFailures: false,
              provider: playwright({
                launchOptions: { executablePath: findChromium() ?? undefined, args: chromiumFlags },
              }),
              instances: [{ browser: 'chromium', viewport: { width: 390, height: 844 } }],
            },
          },
        },
        {
          extends: true,
          test: {
            name: 'app',
            environment: 'node',
            include: ['tests/**/*.test.ts'],
            exclude: ['tests/engines/**'],
            globalSetup: ['tests/support/serveBuild.ts'],
            // Each file draws maps in a browser of its own, in software.
            maxWorkers: 4,
            testTimeout: 480_000,
            expect: { poll: { timeout: 45_000 } },
          },
        },
        {
          extends: true,
          test: {
            name: 'webkit',
            environment: 'node',
            include: ['tests/engines/**/*.test.ts'],
            testTimeout: 150_000,
            expect: { poll: { timeout: 100_000 } },
          },
        },
      ],
    },
  }),
);
