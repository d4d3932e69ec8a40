import { existsSync, readFileSync } from "node:fs";
import { dirname, join } from "node:path";

/**
 * Signs that a test needs its own environment, because it replaces, awaits or leaves behind something that would affect
 * others.
 */
const SHARED_STATE = new RegExp(
  [
    "\\b(vi|before(All|Each)|after(All|Each)|onTest(Finished|Failed)|set(Timeout|Interval)|@vitest-environment)\\b",
    "\\b(globalThis|window|self|process|navigator|location|localStorage|sessionStorage|indexedDB|fetch)\\b",
    "\\b(addEventListener|dispatchEvent|defineProperty|backend/testing)\\b",
  ].join("|"),
);
/** Recognises a module that remembers something between calls. */
const MEMORY = /^(export )?let /m;
const IMPORTED_FILE = /(?:^import |^(?:import|export) (?!type )[^"=]*? from |\bimport\()"(\.[^"]+)"/gm;

/**
 * Returns the tests that only call functions and check the results, as does everything that they import. Such tests can
 * share their modules.
 */
export function findPlainRules(tests: string[]): string[] {
  const modules = new Map<string, { text: string; imported: string[] }>();
  const readModule = (file: string) => {
    const known = modules.get(file);
    if (known) return known;
    const text = readFileSync(file, "utf8");
    const imported = [...text.matchAll(IMPORTED_FILE)].flatMap(([, name = ""]) => {
      const place = join(dirname(file), name);
      return [`${place}.ts`, `${place}.tsx`].filter(existsSync);
    });
    const module = { text, imported };
    modules.set(file, module);
    return module;
  };
  const remembers = (test: string) => {
    const reached = new Set([test]);
    for (const file of reached) {
      const { text, imported } = readModule(file);
      if (MEMORY.test(text)) return true;
      for (const next of imported) reached.add(next);
    }
    return false;
  };
  return tests.filter((test) => !SHARED_STATE.test(readModule(test).text) && !remembers(test));
}
