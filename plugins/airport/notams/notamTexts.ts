const dayMs = 86_400_000;

/** When a notice ends, from its validity "start-end"; nothing for an end in words. */
export function notamEndTime(fromTo: string, now = Date.now()): number | undefined {
  const end = fromTo.slice(fromTo.indexOf('-') + 1).trim();
  if (end === 'PERM') return now + 3650 * dayMs;
  const [, year, month, day, hour, minute] =
    /^(\d\d)(\d\d)(\d\d)(\d\d)(\d\d) ?(?:EST)?$/.exec(end)?.map(Number) ?? [];
  return year === undefined ? undefined : Date.UTC(2000 + year, month! - 1, day, hour, minute);
}

/** A notice as issued, cut before the label of each item. */
export function splitNotamItems(raw: string): { label: string; text: string }[] {
  return raw.split(/\s(?=[A-GQ]\))/).map((item, index) => {
    const labelLength = index === 0 ? 0 : 2;
    return { label: item.slice(0, labelLength), text: item.slice(labelLength) };
  });
}
