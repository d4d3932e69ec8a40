import { Script } from "node:vm";
import { build, type Rolldown } from "vite";
import type * as application from "./application";

export type Application = typeof application;

/** What the application finds in a browser's window, and each device has for itself. */
const WINDOW_NAMES = [
  ...["window", "self", "document", "navigator", "location", "history", "localStorage", "sessionStorage"],
  ...["Event", "CustomEvent", "EventTarget", "HTMLElement", "XMLHttpRequest", "indexedDB", "Date", "console"],
  ...["setTimeout", "clearTimeout", "setInterval", "clearInterval", "requestAnimationFrame", "cancelAnimationFrame"],
] as const;

/** Starts the application in a window, as a browser does with its page: nothing is shared with another start. */
export type StartApplication = (window: object, backendUrl: string) => Application;

/** Builds what a device runs, once for all of them. */
export async function buildApplication(): Promise<StartApplication> {
  const result = await build({
    configFile: false,
    logLevel: "warn",
    define: {
      "import.meta.env.VITE_LOCAL_BACKEND_URL": "backendUrl",
      "process.env.NODE_ENV": '"production"',
    },
    build: {
      write: false,
      minify: false,
      rolldownOptions: {
        // Icons say that they are for a page, and nothing is drawn here.
        onwarn: (warning, warn) => warning.code !== "MODULE_LEVEL_DIRECTIVE" && warn(warning),
      },
      lib: { entry: `${import.meta.dirname}/application.ts`, formats: ["iife"], name: "application" },
    },
  });
  const [{ output }] = result as [Rolldown.RolldownOutput];
  const names = ["globalThis", ...WINDOW_NAMES, "backendUrl"].join(", ");
  const script = new Script(`(function (${names}) { ${output[0].code}; return application; })`, {
    filename: "application.js",
  });
  const start = script.runInThisContext();
  return (window, backendUrl) => {
    const own = Object.fromEntries(WINDOW_NAMES.map((name) => [name, Reflect.get(window, name)]));
    const global = new Proxy(globalThis, { get: (shared, name) => Reflect.get(name in own ? own : shared, name) });
    return start(global, ...Object.values(own), backendUrl);
  };
}
