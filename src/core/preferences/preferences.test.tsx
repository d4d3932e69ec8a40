/*
 * Checks the preferences from the storage up to the screen. The language tests use the shared
 * store and localStorage, others build small stores of their own, and the last one renders the
 * provider. The cleanup after each test gives the next one the real globals and an empty storage.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, describe, expect, test, vi } from "vitest";
import { readLanguagePreference, writeLanguagePreference } from "./language";
import { createPreferenceStore, type PreferenceDefinition } from "./preferenceStore";
import { type QuorviLanguage, QuorviLanguageProvider, useQuorviLanguage } from "./QuorviLanguageProvider";

// The globals come back first: while localStorage is stubbed as undefined, clear() would throw and
// fail the test.
afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
});

test.each([
  { stored: "en", language: "en" },
  { stored: "EN", language: "es" },
  { stored: "fr", language: "es" },
  { stored: "", language: "es" },
  { stored: null, language: "es" },
])("a stored language $stored is read and written as $language", ({ stored, language }) => {
  if (stored !== null) localStorage.setItem("velm-language", stored);
  expect(readLanguagePreference()).toBe(language);
  // Null is written as "es" too, so the key exists afterwards even where nothing was stored.
  expect(writeLanguagePreference(stored)).toBe(language);
  expect(localStorage.getItem("velm-language")).toBe(language);
});

test("a device that stores nothing still has its preferences", () => {
  // The stub works although the store was created earlier, since getStorage looks up
  // globalThis.localStorage at each read and write.
  vi.stubGlobal("localStorage", undefined);
  expect([readLanguagePreference(), writeLanguagePreference("en")]).toEqual(["es", "en"]);
  const refuse = () => {
    throw new DOMException("refused", "SecurityError");
  };
  const definitions = { greeting: { key: "greeting", normalize: (value: unknown) => String(value ?? "hola") } };
  const blocked = createPreferenceStore({ definitions, getStorage: refuse });
  expect([blocked.read("greeting"), blocked.write("greeting", "buenas")]).toEqual(["hola", "buenas"]);
});

describe("a mistake in the code fails at once:", () => {
  const normalize = (value: unknown) => String(value);

  test.each([
    { mistake: "no key", definition: { key: "", normalize } },
    { mistake: "no rule for valid values", definition: { key: "theme" } as PreferenceDefinition },
  ])("$mistake", ({ definition }) => {
    const create = () => createPreferenceStore({ definitions: { theme: definition } });
    expect(create).toThrow(expect.objectContaining({ name: "NativeStorageError", code: "invalid-preference" }));
  });

  // Plain objects inherit toString, so a lookup without Object.hasOwn would find a function there
  // instead of failing.
  test.each(["them", "toString"])("the unknown name %s", (name) => {
    const store = createPreferenceStore({ definitions: { theme: { key: "theme", normalize } } });
    const unknown = expect.objectContaining({ name: "NativeStorageError", code: "unknown-preference" });
    expect(() => store.read(name as "theme")).toThrow(unknown);
    expect(() => store.write(name as "theme", "dark")).toThrow(unknown);
  });
});

let preference: QuorviLanguage | undefined;

function Greeting() {
  // Handed out so that the test can call setLanguage() of the latest render.
  preference = useQuorviLanguage();
  return preference.translate("Hola", "Hello");
}

test("choosing a language changes every text, the page and the device", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const place = document.createElement("div");
  const root = createRoot(place);
  await act(async () =>
    root.render(
      <QuorviLanguageProvider>
        <Greeting />
      </QuorviLanguageProvider>,
    ),
  );
  expect([place.textContent, document.documentElement.lang]).toEqual(["Hola", "es"]);

  await act(async () => preference?.setLanguage("en"));
  expect([place.textContent, document.documentElement.lang]).toEqual(["Hello", "en"]);
  expect(readLanguagePreference()).toBe("en");

  // The same root now renders without a provider; the error thrown while rendering comes out of
  // act() as a rejection.
  const renderOutside = act(async () => root.render(<Greeting />));
  await expect(renderOutside).rejects.toThrow("useQuorviLanguage must be used inside QuorviLanguageProvider");
});
