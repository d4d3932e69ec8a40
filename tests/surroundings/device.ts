import type { Environment } from "vitest/runtime";
import { FetchedRequest } from "./fetchedRequest";

/** What every device has besides its screen: storage, events about the network, and access to the cloud. */
export default {
  name: "device",
  viteEnvironment: "client",
  setup(global) {
    const events = new EventTarget();
    const names = ["addEventListener", "removeEventListener", "dispatchEvent"] as const;
    for (const name of names) global[name] = events[name].bind(events);
    Object.assign(global, {
      window: global,
      self: global,
      Storage,
      XMLHttpRequest: FetchedRequest,
      localStorage: new Storage(),
      sessionStorage: new Storage(),
      location: new URL("http://localhost:3000"),
    });
    const navigator = { onLine: true, language: "es-CO", userAgent: "Quorvi's tests" };
    Object.defineProperty(global, "navigator", { value: navigator, configurable: true, writable: true });
    return { teardown() {} };
  },
} satisfies Environment;

class Storage {
  readonly #values = new Map<string, string>();

  get length(): number {
    return this.#values.size;
  }
  key(index: number): string | null {
    return [...this.#values.keys()][index] ?? null;
  }
  getItem(name: string): string | null {
    return this.#values.get(String(name)) ?? null;
  }
  setItem(name: string, value: string): void {
    this.#values.set(String(name), String(value));
  }
  removeItem(name: string): void {
    this.#values.delete(String(name));
  }
  clear(): void {
    this.#values.clear();
  }
}
