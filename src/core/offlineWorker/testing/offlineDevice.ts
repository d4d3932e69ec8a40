/*
 * Plays the browser around the offline worker, so that a test can send it events and see what it
 * stored, fetched and showed. The constructor swaps the globals for fakes, start() loads the
 * worker, whose listeners land in one map, and dispatch() calls them from there; ask(), open() and
 * tell() go through it. So the order is construct, start, then events. Caches, site and windows
 * belong to the device and outlast a start, so a second build finds what the first one left.
 */
import { vi } from "vitest";
import { WINDOW_QUESTION, type WindowDuty } from "../../runtime/workerMessages";

/** What a page asks for, as far as the worker looks at it. */
interface Asked {
  mode?: string;
  cache?: string;
  method?: string;
  destination?: string;
  referrer?: string;
  clientId?: string;
}

export interface TestWindow {
  id: string;
  url: string;
  visibilityState: "visible" | "hidden";
  focus: () => Promise<void>;
  /** What the worker told it, besides the question what it does. */
  heard: unknown[];
  postMessage(message: { type?: string }, ports?: MessagePort[]): void;
}

/**
 * A function, since the body of a Response can be read only once and an address may be asked for
 * again.
 */
type Answer = () => Response | Promise<Response>;

/** A browser's caches, the site that it may reach, and the offline worker of any build. */
export class OfflineDevice {
  readonly caches = new Map<string, Map<string, Response>>();
  /** By address. Anything else is answered with the site's page, as sites do. */
  readonly site = new Map<string, Answer>();
  /** What the browser itself holds of the site, by address. */
  readonly browserCache = new Map<string, Answer>();
  /**
   * Addresses that went out to the network, failed tries without a connection included; what
   * browserCache answered isn't listed.
   */
  readonly fetched: string[] = [];
  readonly fetch = vi.fn((asked: string | Request, options?: RequestInit) => this.#answer(asked, options));
  readonly showNotification = vi.fn(async () => {});
  readonly openWindow = vi.fn(async () => null);
  /**
   * matchAll() returns them in this order and the worker takes the first that runs the shell, so
   * the window a test opens first counts as the last used.
   */
  windows: TestWindow[] = [];
  isOnline = true;
  isFull = false;
  page = "<html></html>";
  #listeners = new Map<string, (event: object) => void>();

  constructor() {
    vi.stubGlobal("fetch", this.fetch);
    vi.stubGlobal("caches", {
      open: async (name: string) => this.#openCache(name),
      keys: async () => [...this.caches.keys()],
      has: async (name: string) => this.caches.has(name),
      delete: async (name: string) => this.caches.delete(name),
      match: async (asked: string | Request, { cacheName, ...options }: MultiCacheQueryOptions = {}) => {
        const names = cacheName === undefined ? [...this.caches.keys()] : [cacheName];
        const found = await Promise.all(names.map((name) => this.#openCache(name).match(asked, options)));
        return found.find(Boolean);
      },
    });
    // One listener for each type: a build started later replaces those of the build before, as far
    // as it listens to the same events.
    vi.stubGlobal("addEventListener", (type: string, listener: (event: object) => void) =>
      this.#listeners.set(type, listener),
    );
    vi.stubGlobal("clients", {
      claim: async () => {},
      matchAll: async () => this.windows,
      get: async (id: string) => this.windows.find((window) => window.id === id),
      openWindow: this.openWindow,
    });
    vi.stubGlobal("registration", { showNotification: this.showNotification });
  }

  /** The worker of this build takes the place of the one before. */
  async start(buildId: string): Promise<void> {
    // Without the reset a second import would give back the loaded module without running it, and
    // no listener would be registered anew. The build ID is set before the import so that code run
    // on loading sees it.
    vi.resetModules();
    vi.stubEnv("VITE_BUILD_ID", buildId);
    await import("../offlineWorker");
  }

  /** A window that the phone has put to sleep has no duty to tell. */
  openWindowAt(
    path: string,
    duty?: WindowDuty,
    visibilityState: TestWindow["visibilityState"] = "visible",
  ): TestWindow {
    const heard: unknown[] = [];
    const postMessage: TestWindow["postMessage"] = (message, [port] = []) => {
      if (message.type === WINDOW_QUESTION) {
        // Without a duty the port stays silent, and the question is left to its time limit.
        if (duty) port?.postMessage(duty);
        return;
      }
      heard.push(message);
      // True tells receivePush() that the page has shown the push, and no system notice follows.
      port?.postMessage(true);
    };
    const url = new URL(path, location.origin).href;
    const window = { id: path, url, visibilityState, focus: vi.fn(async () => {}), heard, postMessage };
    this.windows.push(window);
    return window;
  }

  /** Until all is done that the event keeps the worker awake for. */
  async dispatch(type: string, event: object = {}): Promise<unknown> {
    const work: Promise<unknown>[] = [];
    let answer: Promise<unknown> | undefined;
    const waitUntil = (promise: Promise<unknown>) => work.push(promise);
    const respondWith = (promise: Promise<unknown>) => {
      answer = promise;
    };
    this.#listeners.get(type)?.({ ...event, waitUntil, respondWith });
    const result = await answer;
    // One after another, not with Promise.all: the loop also reaches work that is added while an
    // earlier promise is awaited.
    for (const promise of work) await promise;
    return result;
  }

  /** Undefined for what the worker leaves to the browser. */
  async ask(address: string, { clientId = "", ...asked }: Asked = {}): Promise<Response | undefined> {
    const url = new URL(address, location.origin).href;
    const request = { url, method: "GET", mode: "no-cors", destination: "", referrer: "", ...asked };
    return (await this.dispatch("fetch", { request, clientId })) as Response | undefined;
  }

  async open(path: string): Promise<string | undefined> {
    return (await this.ask(path, { mode: "navigate" }))?.text();
  }

  /** What the page hears back. */
  async tell(data: object): Promise<unknown[]> {
    const answers: unknown[] = [];
    const port = { postMessage: (answer: unknown) => answers.push(answer) };
    await this.dispatch("message", { data, ports: [port], source: null });
    return answers;
  }

  /** The stored addresses, without the site's own origin. */
  listStored(cacheName: string): string[] {
    const addresses = [...this.caches.entries()].flatMap(([name, files]) =>
      name.startsWith(cacheName) ? [...files.keys()] : [],
    );
    return addresses.map((address) => address.replace(location.origin, ""));
  }

  async #answer(asked: string | Request, { cache }: RequestInit = {}): Promise<Response> {
    // The site's own addresses lose their origin, so site and browserCache are keyed by paths such
    // as "/assets/a.js", while addresses of other sites stay whole.
    const address = toAddress(asked).replace(location.origin, "");
    // Reload goes past what the browser holds, which fetchWholeFile() relies on for its second
    // try.
    const held = cache === "reload" ? undefined : this.browserCache.get(address);
    if (held) return held();
    this.fetched.push(address);
    if (!this.isOnline) throw new TypeError("Failed to fetch");
    const answer = this.site.get(address);
    return answer ? answer() : new Response(this.page, { headers: { "Content-Type": "text/html" } });
  }

  #openCache(name: string) {
    const files = this.caches.get(name) ?? new Map<string, Response>();
    this.caches.set(name, files);
    const find = (asked: string | Request, { ignoreSearch = false } = {}) => {
      // With ignoreSearch "/?open=chats" and "/" are the same address, and the one stored first is
      // found.
      const bare = (address: string) => (ignoreSearch ? address.split("?")[0] : address);
      return [...files.keys()].find((address) => bare(address) === bare(toAddress(asked)));
    };
    return {
      match: async (asked: string | Request, options?: CacheQueryOptions) =>
        files.get(find(asked, options) ?? "")?.clone(),
      put: async (asked: string | Request, response: Response) => {
        if (this.isFull) throw new DOMException("The disk is full", "QuotaExceededError");
        files.set(toAddress(asked), response);
      },
      keys: async () => [...files.keys()].map((url) => ({ url })),
      delete: async (asked: string | Request) => files.delete(toAddress(asked)),
    };
  }
}

function toAddress(asked: string | Request): string {
  return new URL(typeof asked === "string" ? asked : asked.url, location.origin).href;
}
