/** Rounds for texts and files; `false` leaves the number as it is. */
export function formatNum(value: number, precision: number | false = 6): number {
  if (precision === false) return value;
  const power = 10 ** precision;
  return Math.round(value * power) / power;
}

export function splitWords(text: string): string[] {
  return text.trim().split(/\s+/).filter(Boolean);
}

const placeholder = /\{ *([\w -]+?) *\}/g;

/** Fills `{name}` placeholders; a function among the values is called with all of them. */
export function template(text: string, data: object): string {
  const values = data as Record<string, unknown>;
  return text.replace(placeholder, (whole, name: string) => {
    const value = values[name];
    if (value === undefined) throw new Error(`No value provided for variable ${whole}`);
    return String(typeof value === 'function' ? value(data) : value);
  });
}

const entities: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#x27;',
  '/': '&#x2F;',
};

export function escapeHTML(text: string): string {
  return text.replace(/[&<>"'/]/g, (character) => entities[character] as string);
}
