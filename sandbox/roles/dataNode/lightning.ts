import type { Role } from '../../routes';

/** The sample world has no strikes to show yet: each request is answered as on a quiet day. */
export const lightning: Role = () => ({
  'GET /blitz/v3/60mins/:start': () => ({ status: 204 }),
  'GET /blitz/v3/hot': () => ({ body: { info: {}, hotQueue: { values: [] } } }),
  'GET /blitz/v4/sse': () => ({
    type: 'text/event-stream',
    stream: (response) => void response.write(': no strikes\n\n'),
  }),
});
