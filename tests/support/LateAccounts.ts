import { vi } from 'vitest';
import { servers } from '../../core/foundation/network/servers';
import { users } from '../../sandbox/roles/dataNode/users/users';
import { createContext } from '../../sandbox/server/createContext';
import { compileRoutes, matchRoute, RequestError, type SandboxRequest } from '../../sandbox/server/routes';
import type { Session } from '../../sandbox/users/accounts';
import type { Dice } from '../stress/dice';

interface HeldRequest {
  method: string;
  url: URL;
  body: string;
  /** So many steps it, or its answer, is still on its way. */
  stepsLeft: number;
  /** What the account has answered, once it has done as asked. */
  answer?: Response;
  resolve: (answer: Response) => void;
}

const lateBySteps = 20;

/** How often a request, or its answer, is late. */
interface LateShares {
  lists: number;
  changes: number;
}

/**
 * The accounts of a sample back end within this page. What is sent to them, and what they answer, comes late or gets lost as
 * the dice tell.
 */
export class LateAccounts {
  private readonly context = createContext(() => Date.now());
  private readonly routes = compileRoutes(users(this.context));
  private held: HeldRequest[] = [];

  constructor(
    private readonly dice: Dice,
    private readonly lateShares: LateShares,
  ) {
    vi.stubGlobal('fetch', (address: string, { method = 'GET', body = '' }: RequestInit = {}) => {
      const url = new URL(address, 'http://localhost');
      return new Promise<Response>((resolve) => {
        this.held.push({ method, url, body: body as string, stepsLeft: this.pickDelay(method), resolve });
      });
    });
  }

  /** Whether a request or an answer is on its way. */
  get isBusy(): boolean {
    return this.held.length > 0;
  }

  register(name: string): Session {
    return this.context.accounts.signInByProvider(`${name}@example.com`);
  }

  /** What an account has, whatever a device shows. */
  read({ account }: Session): Record<string, unknown>[] {
    return [...(account.collections.get('favs')?.items.values() ?? [])].map(({ value }) => value);
  }

  /** For another device, whose line is good. */
  async put({ token }: Session, item: { id: string }): Promise<void> {
    const url = new URL(`${servers.dataNode}/users/v1/data/favs/${item.id}?token2=${token}`);
    await this.ask({ method: 'PUT', url, body: JSON.stringify(item) });
  }

  async takeStep(): Promise<void> {
    for (const request of [...this.held]) {
      if (request.stepsLeft-- > 0) continue;
      if (this.dice.next() < 0.03) this.answer(request);
      else if (request.answer) this.answer(request, request.answer);
      else await this.do(request);
    }
  }

  /** Yields whether anything was on its way, all of which is done and answered now. */
  async catchUp(): Promise<boolean> {
    const { held } = this;
    for (const request of held) {
      if (!request.answer) await this.do(request);
      this.answer(request, request.answer);
    }
    return held.length > 0;
  }

  /** Gives up what was sent in another session than that of the token. */
  loseOthers(token: string): void {
    for (const request of this.held)
      if (request.url.searchParams.get('token2') !== token) this.answer(request);
  }

  private pickDelay(method: string): number {
    const { lists, changes } = this.lateShares;
    return this.dice.next() < (method === 'GET' ? lists : changes) ? lateBySteps : 0;
  }

  /** What gets lost is answered by a proxy. */
  private answer(request: HeldRequest, answer = new Response('No answer', { status: 504 })): void {
    this.held = this.held.filter((other) => other !== request);
    request.resolve(answer);
  }

  private async do(request: HeldRequest): Promise<void> {
    request.answer = await this.ask(request);
    request.stepsLeft = this.pickDelay(request.method);
  }

  private async ask({ method, url, body }: Pick<HeldRequest, 'method' | 'url' | 'body'>): Promise<Response> {
    // The role's own path.
    const segments = url.pathname.split('/').slice(3);
    const { route, params } = matchRoute(this.routes, method, segments)!;
    const request = { method, params, query: url.searchParams, json: () => JSON.parse(body) as unknown };
    try {
      const { status, body } = await route(request as unknown as SandboxRequest);
      if (body === undefined) return new Response(null, { status });
      const text = JSON.stringify(body);
      const headers = { 'content-type': 'application/json', 'content-length': String(text.length) };
      return new Response(text, { status, headers });
    } catch (error) {
      if (!(error instanceof RequestError)) throw error;
      return new Response(error.message, { status: error.status });
    }
  }
}
