import { accountNow, type StoreValues } from '@kovraCore';

interface Span {
  start: number;
  end: number;
}

/** What ends before this moment is over. The earlier of two clocks: one that is wrong must hide no warning. */
export const warningsNow = (): number => Math.min(Date.now(), accountNow());

/** By the calendar: a day on which the clocks change is not 24 hours long. */
function findMidnight(daysAhead: number): number {
  const now = new Date();
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + daysAhead).getTime();
}

/** The local midnight that began the present day. */
export const todayMidnight = (): number => findMidnight(0);

/** Days from today's midnight; what begins today begins now. */
const days: Record<StoreValues['capDisplay'], [from: number, to: number]> = {
  all: [0, 42],
  today: [0, 1],
  tomm: [1, 2],
  later: [2, 42],
};

/** The time whose warnings the map shows. */
export const capDisplayWindow: Readonly<Span> = { start: warningsNow(), end: findMidnight(1) };

export function setCapDisplayWindow(display: keyof typeof days): void {
  const [from, to] = days[display];
  Object.assign(capDisplayWindow, {
    start: from ? findMidnight(from) : warningsNow(),
    end: findMidnight(to),
  });
}

/** Whether a warning holds at any moment of the window, whose bounds belong to it. */
export const isInCapDisplayWindow = ({ start, end }: Span): boolean =>
  start <= capDisplayWindow.end && end >= capDisplayWindow.start;
