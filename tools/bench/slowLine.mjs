import { connect, createServer } from 'node:net';

const tickMs = 10;

/**
 * A poor mobile line in front of a local server: all connections share `bytesPerSecond` towards the browser, and each
 * question waits `roundTripMs` for the first byte of its answer, the greeting of a new connection included.
 */
export async function openSlowLine(targetUrl, { bytesPerSecond, roundTripMs }) {
  const port = Number(new URL(targetUrl).port);
  const connections = new Set();
  const later = (ms, work) => setTimeout(work, ms);

  const server = createServer((browser) => {
    const target = connect(port, '127.0.0.1');
    const connection = { waiting: [], browser };
    connections.add(connection);
    const end = () => {
      connections.delete(connection);
      browser.destroy();
      target.destroy();
    };
    const openAt = Date.now() + roundTripMs;
    browser.on('data', (bytes) => {
      const delayMs = Math.max(0, openAt - Date.now()) + roundTripMs / 2;
      later(delayMs, () => target.writable && target.write(bytes));
    });
    target.on('data', (bytes) => connection.waiting.push(bytes));
    for (const side of [browser, target]) side.on('error', end).on('close', end);
  });

  let credit = 0;
  let lastTick = performance.now();
  /** Each connection in turn sends a packet, for as long as the line has room. */
  const timer = setInterval(() => {
    const now = performance.now();
    credit = Math.min(credit + ((now - lastTick) * bytesPerSecond) / 1000, bytesPerSecond / 5);
    lastTick = now;
    for (let hasSent = true; hasSent && credit > 0;) {
      hasSent = false;
      for (const { waiting, browser } of connections) {
        if (!waiting.length || credit <= 0) continue;
        const packet = waiting[0].subarray(0, 1400);
        if (packet.length < waiting[0].length) waiting[0] = waiting[0].subarray(1400);
        else waiting.shift();
        credit -= packet.length;
        hasSent = true;
        later(roundTripMs / 2, () => browser.writable && browser.write(packet));
      }
    }
  }, tickMs);

  await new Promise((done) => server.listen(0, '127.0.0.1', done));
  return {
    url: `http://localhost:${server.address().port}`,
    close() {
      clearInterval(timer);
      server.close();
      for (const { browser } of connections) browser.destroy();
    },
  };
}
