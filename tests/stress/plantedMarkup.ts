import type { Page } from 'playwright';
import type { Dice } from './dice';

/** Breaks out of text and of both kinds of attribute. */
export const markup = `"'><img src=x data-planted onerror="reportPlanted(\`ran\`)"><a href="javascript:reportPlanted(\`ran\`)">!</a>`;
const scriptAddress = 'javascript:reportPlanted(`ran`)';

const isAddress = (key: string, text: string) =>
  /^https?:|^\/\w/.test(text) || /(url|link|href|src|profile)$/i.test(key);
const isProse = (key: string, text: string) =>
  /name|title|text|desc|content|body|label|message/i.test(key) || /\s|^\p{Lu}\p{Ll}/u.test(text);

/**
 * Markup in the texts of a JSON value, script in its addresses. An answer with markup in a code or a date is mostly
 * refused whole, and then shows nothing; so `prose` spares those, and `some` takes a few fields of any kind.
 */
export function plantInAnswer(json: string, reach: 'prose' | 'some' | 'all', dice: Dice): string {
  const isChosen = (key: string, share: number) => dice.for(key).next() < share;
  const plant = (value: unknown, key: string): unknown => {
    if (Array.isArray(value)) return value.map((item) => plant(item, key));
    if (value && typeof value === 'object') {
      return Object.fromEntries(Object.entries(value).map(([name, field]) => [name, plant(field, name)]));
    }
    if (typeof value === 'number') return reach === 'some' && isChosen(key, 0.1) ? markup : value;
    if (typeof value !== 'string') return value;
    if (isAddress(key, value)) return reach === 'all' || isChosen(key, 0.6) ? scriptAddress : value + markup;
    const isPlanted = reach === 'all' || (reach === 'some' ? isChosen(key, 0.3) : isProse(key, value));
    return isPlanted ? value + markup : value;
  };
  return JSON.stringify(plant(JSON.parse(json), ''));
}

const escaped = markup.replaceAll('<', '&lt;');
const place = `<name>${escaped}</name><description><![CDATA[${markup}]]></description>`;
const point = `<name>${escaped}</name><desc>${escaped}</desc><cmt>${escaped}</cmt><link href="${scriptAddress}"><text>${escaped}</text></link>`;
const properties = Object.fromEntries([
  ...['name', 'title', 'description', 'stroke', 'fill', 'marker-color', markup].map((key) => [key, markup]),
  ...['url', 'link', 'icon'].map((key) => [key, scriptAddress]),
]);

/** What a user might be sent, to open it in the app. */
export const plantedFiles = Object.entries({
  kml: `<kml><Document>${place}<Style id="a"><IconStyle><Icon><href>${scriptAddress}</href></Icon></IconStyle></Style>
    <Placemark>${place}<styleUrl>#a</styleUrl><Point><coordinates>7.4,46.9</coordinates></Point></Placemark>
    <Placemark>${place}<LineString><coordinates>7.4,46.9 7.5,47</coordinates></LineString></Placemark></Document></kml>`,
  gpx: `<gpx><metadata>${point}</metadata><wpt lat="46.9" lon="7.4">${point}</wpt>
    <trk>${point}<trkseg><trkpt lat="46.9" lon="7.4"/><trkpt lat="47" lon="7.5"/></trkseg></trk></gpx>`,
  geojson: JSON.stringify({
    type: 'FeatureCollection',
    features: [
      { type: 'Point', coordinates: [7.4, 46.9] },
      { type: 'Polygon', coordinates: [JSON.parse('[[7.3,46.8],[7.6,46.8],[7.5,47.1],[7.3,46.8]]')] },
    ].map((geometry) => ({ type: 'Feature', geometry, properties })),
  }),
}).map(([type, content]) => ({
  type,
  name: `<img src=x data-planted>.${type}`,
  mimeType: 'text/plain',
  buffer: Buffer.from(content),
}));

/** Tells of planted markup that has become a part of the page, and of a script's address that could be followed. */
export async function watchPlanted(page: Page, report: (what: string) => void): Promise<void> {
  await page.exposeFunction('reportPlanted', report);
  await page.addInitScript(() => {
    const { reportPlanted } = globalThis as unknown as { reportPlanted: (what: string) => void };
    const alive = '[data-planted], [onerror], [href^="javascript:"], iframe[src^="javascript:"]';
    const search = (node: Node) => {
      const found = node instanceof Element && (node.matches(alive) ? node : node.querySelector(alive));
      if (!found) return;
      const parent = found.parentElement?.cloneNode() as Element | undefined;
      reportPlanted(`${found.localName} in ${parent?.outerHTML} of ${found.closest('[id]')?.id}`);
    };
    new MutationObserver((changes) => {
      for (const { type, target, addedNodes } of changes) {
        if (type === 'attributes') search(target);
        else addedNodes.forEach(search);
      }
    }).observe(document, { subtree: true, childList: true, attributeFilter: ['href', 'src', 'onerror'] });
    window.open = (address) => {
      if (/^\s*javascript:/i.test(String(address))) reportPlanted(`a window for ${String(address)}`);
      return null;
    };
  });
}
