import { setImmediate } from "node:timers/promises";
import { IDBFactory } from "fake-indexeddb";
import { JSDOM } from "jsdom";
import type { Backend } from "../../../../backend/startBackend";
import { type FragileLine, openFragileLine } from "../../../../backend/testing/fragileLine";
import { FetchedRequest } from "../../../../tests/surroundings/fetchedRequest";
import type { Application, StartApplication } from "./buildApplication";
import type { Clock } from "./clock";
import { describeLists, type StoreLists } from "./storeLists";

const SHORT_WAIT_MS = 5_000;
/** The cloud's answer to what it has taken. */
export const CONFIRMATION = /"commit(tedAt|Time)"/;
const SESSION_RENEWAL = "securetoken.googleapis.com/v1/token";

/** A device in trouble warns of it, and here all are. */
const SILENCE = new Proxy(console, { get: () => () => {} });

interface DeviceSettings {
  name: string;
  startApplication: StartApplication;
  clock: Clock;
  /** How far the device's own clock is ahead at first. */
  fastMs: number;
  backend: Pick<Backend, "url">;
}

/** One device of the store: it keeps its storage when the application on it ends, as after a crash or a power cut. */
export class Device {
  readonly name: string;
  isOnline = true;
  /** How far its own clock is ahead. A computer with an empty battery is years late after each start. */
  fastMs: number;
  private indexedDB = new IDBFactory();
  private storage = new Map<string, string>();
  private readonly power = new Power();
  private page: Page;

  private constructor(
    private readonly settings: DeviceSettings,
    /** Its own way to the cloud. */
    private readonly line: FragileLine,
  ) {
    this.name = settings.name;
    this.fastMs = settings.fastMs;
    this.page = this.openPage();
  }

  static async open(settings: DeviceSettings): Promise<Device> {
    return new Device(settings, await openFragileLine(settings.backend));
  }

  get application(): Application {
    return this.page.application;
  }

  /** What its pages show. */
  describeLists(): StoreLists {
    const lists = this.application.getLists();
    return describeLists((name) => lists[name]);
  }

  /** Ends the application in the middle of what it does, and starts it again. */
  restart(): void {
    this.page.end();
    this.page = this.openPage();
  }

  /** Somebody clears the browser's site data. */
  loseStorage(): void {
    this.page.end();
    this.storage.clear();
    this.indexedDB = new IDBFactory();
    this.page = this.openPage();
  }

  /** The browser writes its small storage to the disk some seconds late: what the work has put there is lost. */
  async cutPowerAfter(work: () => Promise<unknown>): Promise<void> {
    const disk = [...this.storage];
    await work();
    this.storage.clear();
    for (const [key, value] of disk) this.storage.set(key, value);
    this.restart();
  }

  /**
   * Does this until the power fails, after the device has written so often. False when it ended before. The device comes back
   * without a network: what the ended application still does reaches neither the disk nor the cloud.
   */
  async untilPowerFails(writes: number, work: () => Promise<unknown>): Promise<boolean> {
    const hasFailed = this.power.failAfter(writes).then(() => true);
    const isCutShort = await Promise.race([hasFailed, work().then(() => false)]);
    if (isCutShort) {
      this.storage = new Map(this.storage);
      this.page.end();
      this.setOnline(false);
    }
    this.power.comeBack();
    return isCutShort;
  }

  /** The device knows whether it has a network. */
  setOnline(isOnline: boolean): void {
    this.isOnline = isOnline;
    if (isOnline) this.line.mend();
    else this.line.cut();
    const { window } = this.page;
    window.dispatchEvent(new window.Event(isOnline ? "online" : "offline"));
  }

  /** It shows a network all the time, and so many connections fail. */
  async onBadLine<Result>(refusals: number, work: () => Promise<Result>): Promise<Result> {
    await this.application.renewSession();
    this.line.cut(refusals);
    const result = await work();
    this.line.mend();
    return result;
  }

  /** The cloud carries out what the device sends next, and the device never hears of it. */
  loseNextConfirmation(confirmation = CONFIRMATION): void {
    void this.line.breakBefore(confirmation);
  }

  /** Does what needs the cloud until such an answer is lost, after some that come through. False when it ended before. */
  async untilAnswerLost(passing: number, work: () => Promise<unknown>, answer = /^HTTP/): Promise<boolean> {
    await this.application.renewSession();
    const isLost = this.line.breakBefore(answer, passing).then(() => true);
    const isCutShort = await Promise.race([isLost, work().then(() => false)]);
    // Otherwise the line would break later, in the middle of something else.
    if (!isCutShort) this.line.mend();
    return isCutShort;
  }

  close(): void {
    this.page.end();
    this.line.close();
  }

  /**
   * The SDK counts a session's hour from when it reads the answer. Hours that pass on the way would make it trust a session
   * that has ended, and the cloud then signs the device out at its next start.
   */
  private fetch(...request: Parameters<typeof fetch>): Promise<Response> {
    const answer = fetch(...request);
    if (String(request[0]).includes(SESSION_RENEWAL)) {
      // The SDK reads it in the same turn.
      this.settings.clock.holdFor(answer.then((renewal) => renewal.clone().text()).then(() => setImmediate()));
    }
    return answer;
  }

  private openPage(): Page {
    const { window } = new JSDOM("", { url: "http://localhost/" });
    const wait = window.setTimeout;
    const database = new PageDatabase(this.indexedDB, this.power);
    Object.defineProperty(window.navigator, "onLine", { get: () => this.isOnline });
    Object.defineProperty(window, "localStorage", { value: openStorage(this.storage, this.power) });
    Object.assign(window, {
      fetch: this.fetch.bind(this),
      // The window's own can't send what this process has read from a file.
      XMLHttpRequest: FetchedRequest,
      Date: this.settings.clock.createDate(() => this.fastMs),
      console: SILENCE,
      indexedDB: database,
      // Nobody looks: no frame has to be waited for, and no moment in which several changes gather.
      requestAnimationFrame: (draw: FrameRequestCallback) => wait(draw, 0, 0),
      setTimeout: (work: () => void, delayMs = 0) => wait(work, delayMs < SHORT_WAIT_MS ? 0 : delayMs),
    });
    return {
      window,
      application: this.settings.startApplication(window, this.line.url),
      end() {
        database.end();
        window.close();
      },
    };
  }
}

interface Page {
  window: Window & typeof globalThis;
  application: Application;
  end(): void;
}

/** The device's databases as one run of the application sees them: after its end it writes nothing more. */
class PageDatabase {
  private readonly connections: IDBDatabase[] = [];
  private hasEnded = false;

  constructor(
    private readonly factory: IDBFactory,
    private readonly power: Power,
  ) {}

  open(name: string, version?: number): IDBOpenDBRequest {
    if (this.hasEnded) throw new Error("The application has ended.");
    const request = this.factory.open(name, version);
    request.addEventListener("success", () => {
      const connection = request.result;
      const begin = connection.transaction.bind(connection);
      connection.transaction = (names, mode, options) => {
        if (mode === "readwrite") this.power.use();
        return begin(names, mode, options);
      };
      this.connections.push(connection);
      if (this.hasEnded) request.result.close();
    });
    return request;
  }

  deleteDatabase(name: string): IDBOpenDBRequest {
    return this.factory.deleteDatabase(name);
  }

  end(): void {
    this.hasEnded = true;
    for (const connection of this.connections) connection.close();
  }
}

/** What a device needs to write anything. */
class Power {
  private writesLeft = Number.POSITIVE_INFINITY;
  private reportFailure = () => {};

  failAfter(writes: number): Promise<void> {
    this.writesLeft = writes;
    return new Promise((resolve) => {
      this.reportFailure = resolve;
    });
  }

  use(): void {
    if (this.writesLeft-- > 0) return;
    this.reportFailure();
    throw new Error("The power has failed.");
  }

  comeBack(): void {
    this.writesLeft = Number.POSITIVE_INFINITY;
  }
}

function openStorage(entries: Map<string, string>, power: Power): Storage {
  return {
    getItem: (key) => entries.get(key) ?? null,
    setItem(key, value) {
      power.use();
      entries.set(key, String(value));
    },
    removeItem: (key) => void entries.delete(key),
    clear: () => entries.clear(),
    key: (position) => [...entries.keys()][position] ?? null,
    get length() {
      return entries.size;
    },
  };
}
