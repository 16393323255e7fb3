/*
 * Joins the list of plugins on offer with the records of installed ones, and installs or removes a
 * plugin through externalPlugins. Loading lets a failure through to its caller, while installing
 * and removing catch theirs and answer with an Outcome to be looked at.
 */
import {
  errors,
  externalPlugins,
  http,
  idbInstances,
  trans,
  type PluginName,
  type PluginSource,
} from '@kovraCore';
import * as v from 'valibot';
import { lenient, listOf, webAddress } from '../shared/state/answer-shapes/index';

const text = lenient(v.string());
const address = lenient(webAddress);

const recordShape = v.object({
  name: v.custom<PluginName>((name) => typeof name === 'string' && name.startsWith('kovra-plugin-')),
  status: v.string(),
  url: webAddress,
  title: text,
  description: text,
  image: address,
  version: text,
  builtReadable: text,
  repository: address,
  homepage: address,
  communityProfileUrl: address,
  communityProfileName: text,
  isObsolete: lenient(v.boolean()),
});

export type GalleryPluginRecord = v.InferOutput<typeof recordShape> & { installed: boolean };

const listShape = listOf(recordShape, ({ name }) => name);

/** What the gallery offers, the installed plugins first. */
export async function loadGallery(): Promise<GalleryPluginRecord[]> {
  // Neither request needs the other, so both run at once; if one fails, the whole load fails.
  const [records, { data }] = await Promise.all([
    idbInstances.installedPluginsIdb.getAll(),
    http.get('/plugins/list', { shape: listShape }),
  ]);
  const installedNames = new Set(records.map(({ name }) => name));
  // The sort is stable, so within the installed and the other plugins the order of the list stays.
  return data
    .filter(({ status, isObsolete }) => status === 'published' && !isObsolete)
    .map((entry) => ({ ...entry, installed: installedNames.has(entry.name) }))
    .sort((first, second) => Number(second.installed) - Number(first.installed));
}

export interface Outcome {
  failure?: string;
}

export async function install(address: string, source: PluginSource): Promise<Outcome> {
  try {
    await externalPlugins.installExternalPlugin(address, source);
    return {};
  } catch (error) {
    // An empty message also falls back to the general text, so that a failure is never an empty
    // string.
    return { failure: (error as { msg?: string }).msg || trans.t.GENERAL_ERROR };
  }
}

/**
 * Success is undefined here, whereas install answers with an empty object.
 */
export async function uninstall(name: PluginName): Promise<Outcome | undefined> {
  try {
    await externalPlugins.removeExternalPlugin(name);
    return undefined;
  } catch (error) {
    errors.logError('external-plugins', `The plugin ${name} could not be removed`, error);
    return { failure: trans.t.CHANGE_NOT_SAVED };
  }
}
