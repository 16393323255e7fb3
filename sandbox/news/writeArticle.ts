/*
 * Composes a news article from nothing but its id, so the same id leads to the same day, slot,
 * story and author. The day part of the id selects the stories that a worker finds for that day,
 * and the slot selects the topic, the rank within it and special traits such as a missing cover.
 * Wordings for the topic then supply the text around the readings. `toArticleId` and `isArticleId`
 * make and check the ids, and the latter should pass before `writeArticle` is called, since a slot
 * out of range can have no story.
 */
import { keepResults } from '../hazards/keepResults';
import { translateCountry } from '../maps/places';
import { dayMs } from '../sky/frameTimes';
import { hashNumber } from '../world/noise';
import { runInWorker } from '../world/runInWorker';
import { hourMs } from '../world/atmosphere/systems';
import { wordings } from './articleTexts';
import type { Field } from './drawField';
import type { Reading, Topic } from './findStories';

/** Each day has an edition. An id is the day's number times 100 plus the article's slot in it. */
export const slotCount = 25;
/** The first article of an edition shows all that an article can have. */
export const leadSlot = 0;
/**
 * Must agree with `importances`, which is what really turns slot 4 into such an article; slot 13
 * is a second one.
 */
export const whatsNewSlot = 4;
const updatedSlot = 1;
const coverlessSlot = 7;
const keptDays = 366;

const topics: Topic[] = ['storm', 'rain', 'low', 'heat'];
/**
 * By slot; those that are not listed are 'normal'.
 */
const importances: Record<number, string> = {
  0: 'severe',
  1: 'moderate',
  3: 'extreme',
  4: 'whatsNew',
  13: 'whatsNew',
};
const authors = ['Edda Brandt', 'Ravi Menon', 'Lucía Ferrer'];

/**
 * Day 20614 and slot 3 give 2061403. Two digits are left for the slot, so `slotCount` may not pass
 * 100.
 */
export const toArticleId = (now: number, slot: number): number => Math.floor(now / dayMs) * 100 + slot;

export function isArticleId(id: number, now: number): boolean {
  // Today's edition has age 0 and the oldest one accepted has 365; an edition of tomorrow has -1
  // and is refused.
  const ageDays = Math.floor(now / dayMs) - Math.floor(id / 100);
  return Number.isInteger(id) && id % 100 < slotCount && ageDays >= 0 && ageDays < keptDays;
}

/**
 * Higher slots are older: slot 0 came out at 22:00 UTC on the eve of its day, slot 1 at 17:00, and
 * slot 24 122 hours before the day began.
 */
export const getPublishedTs = (id: number): number =>
  Math.floor(id / 100) * dayMs - (2 + 5 * (id % 100)) * hourMs;

const getStories = keepResults(4, (dayTs: number) => runInWorker('findStories', 0, dayTs));

/**
 * Works in one pass, so the `&` of a reference just written, such as `&#38;`, is not escaped
 * again.
 */
const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/**
 * The cells must keep the order of the table's heading in `writeArticle`. HTML lets the closing
 * tags of rows and cells be left out.
 */
const writeRow = ({ ts, temperature, gust, pressure, rain }: Reading) =>
  `<tr><td>${new Date(ts).toISOString().slice(11, 16)}<td>${temperature}<td>${gust}<td>${rain}<td>${pressure}`;

/** The article of an id, composed from the weather of its day. `sandbox` is the address below which the roles lie. */
export async function writeArticle(id: number, sandbox: string) {
  const [dayTs, slot] = [Math.floor(id / 100) * dayMs, id % 100];
  const topic = topics[slot % topics.length]!;
  // Slot 9 takes topic 1, rain, at rank 2, its third story. Slot 24 needs rank 6, the seventh
  // storm, so raising `slotCount` further needs more stories per topic in `findStories`.
  const rank = Math.floor(slot / topics.length);
  const story = (await getStories(dayTs))[topic][rank]!;
  const { town, lat, lon, peak } = story;
  const weekday = new Date(dayTs).toLocaleDateString('en', { weekday: 'long', timeZone: 'UTC' });
  const words = wordings[topic](story, weekday);
  const importance = importances[slot] ?? 'normal';
  const isWhatsNew = importance === 'whatsNew';
  const title = isWhatsNew
    ? `New in Kovra: follow the ${words.field} over ${town} hour by hour`
    : words.titles[rank % words.titles.length]!;

  const media = `${sandbox}/media`;
  // Field, place and the peak in whole hours since 1970: all that a picture or video is addressed
  // by.
  const view = (field: Field) => `${field},${lat.toFixed(2)},${lon.toFixed(2)},${peak.ts / hourMs}`;
  const picture = (field: Field) => `${media}/weather-pictures/${view(field)}.jpg`;
  const video = `${media}/weather-videos/${view(words.field)}.webm`;
  // Keeps the second picture from showing the same field as the cover.
  const otherField = words.field === 'rain' ? 'wind' : 'rain';
  const embeds = `
    <h2 id="motion">In motion</h2>
    <p>Nine hours around the height of it:</p>
    <video src="${video}" data-do="video,${video}" autoplay muted loop playsinline></video>
    <p>The rain that comes with it, from a video network:</p>
    <div class="embed-wrapper"><div class="embed-container"><iframe src="${media}/video-network/embed/${view(otherField)}" title="The rain"></iframe></div></div>
    <blockquote class="twitter-tweet"><p>Hold on to your hats, ${escapeHtml(town)}: ${peak.gust} km/h is on the way.</p>— The sample forecaster</blockquote>`;
  const content = `
    <p>${words.lead} Jump to <a href="#hours">the hours</a> or <a href="#advice">what to do</a>.</p>
    <p>${words.background}</p>
    <img src="${picture(otherField)}">
    <h2 id="hours">Through the day</h2>
    <table><tr><th>UTC<th>°C<th>Gusts km/h<th>mm/h<th>hPa${story.readings.map(writeRow).join('')}</table>
    <p>See the <a href="${sandbox}/web-site/${lat.toFixed(3)}/${lon.toFixed(3)}">forecast for ${escapeHtml(town)}</a>.</p>
    ${slot === leadSlot ? embeds : ''}
    <h2><a name="advice"></a>What to do</h2>
    <p>${words.advice}</p>
    <p><small>This article, its author, its comments and its weather are made up.</small></p>`;

  const username = authors[slot % authors.length]!;
  const published = getPublishedTs(id);
  // The view count is hashed from the id and so stays the same between requests. Only
  // `updatedSlot` gets a later time of update, by four hours.
  return {
    id,
    slug: title.toLowerCase().replace(/[^a-z0-9]+/g, '-'),
    importance,
    title,
    subtitle: isWhatsNew
      ? "What's new"
      : `${words.subtitle} · ${translateCountry(story.countryCode, 'en')} · made up`,
    coverPhoto: slot === coverlessSlot ? undefined : { src: picture(words.field) },
    author: {
      username,
      userslug: username.split(' ')[0]!.toLowerCase(),
      avatar: `${media}/avatars/${encodeURIComponent(username)}`,
      profile: `${media}/outside-page?title=${encodeURIComponent(username)}`,
    },
    published: new Date(published).toISOString(),
    updated: new Date(published + (slot === updatedSlot ? 4 * hourMs : 0)).toISOString(),
    content,
    containsTwitter: slot === leadSlot,
    viewcount: 2000 + Math.floor(90_000 * hashNumber(id)),
  };
}
