/*
 * Runs the linking script as a child process in a temporary folder, first without the folders it
 * expects, then with them, then once more. The links are compared by their targets, so the
 * drawings themselves need not exist.
 */
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, readlinkSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

const folders = ['png_25@2x', 'png_25px', 'png_27@2x', 'png_27px', 'png_56@2x', 'png_56px', 'svg'];

test('links every drawing to its four names, and a second run changes nothing', () => {
  const cwd = mkdtempSync(join(tmpdir(), 'icons-'));
  onTestFinished(() => rmSync(cwd, { recursive: true }));
  const run = () =>
    spawnSync(process.execPath, [join(import.meta.dirname, 'renameIcons.mjs')], { cwd, encoding: 'utf8' });
  const readLinks = () =>
    Object.fromEntries(
      folders
        .flatMap((folder) => readdirSync(join(cwd, folder)).map((name) => `${folder}/${name}`))
        .map((path) => [path, readlinkSync(join(cwd, path))]),
    );

  expect(run().stderr).toContain('ENOENT');
  for (const folder of folders) mkdirSync(join(cwd, folder));
  // Seven folders times 22 names make 154 messages, and four links for each make 616.
  expect(run().stdout.match(/^In .+ symlinked .+ to \d+$/gm)).toHaveLength(154);
  const links = readLinks();
  expect(Object.keys(links)).toHaveLength(616);
  // Fog and overcast skies keep their day drawing at night; the others get the night prefix.
  expect(links).toMatchObject({
    'svg/22_night.svg': 'night_clear_fog.svg',
    'png_25px/17_night.png': 'fog.png',
    'png_27px/16_night_alert.png': 'overcast_thunder_rain and snow_wind.png',
    'png_56@2x/2_alert.png': 'mostlyclear_wind.png',
  });

  // Existing links make each name fail at its first link, so nothing is overwritten.
  const second = run();
  expect([second.stdout, second.stderr.match(/^Failed to rename/gm)?.length]).toEqual(['', 154]);
  expect(readLinks()).toEqual(links);
}, 60_000);
