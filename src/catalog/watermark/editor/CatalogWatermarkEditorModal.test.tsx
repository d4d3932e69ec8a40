/*
 * Renders the whole editor in a test page and works it as a user would, by clicking its buttons
 * and reading the DOM. The settings live in a small parent component and pass through the real
 * normalization after each edit, so the tests cover the way from a click to the stored state and
 * back to the screen. Only the call that colours the phone's system bars is replaced, because a
 * test page has no such bars; its recorded arguments are what the first test checks.
 */
import { act, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { setNativeScreenSystemBarSurface } from "../../../core/native/systemBars";
import { normalizeCatalogWatermark } from "../../../inventory/media/watermark/watermarkSettings";
import { click, find, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import CatalogWatermarkEditorModal from "./CatalogWatermarkEditorModal";

// The rest of the module stays real. Only this function is replaced, and it answers with a promise
// of true, so that code which waits for it can go on.
vi.mock("../../../core/native/systemBars", async (load) => ({
  ...(await load<object>()),
  setNativeScreenSystemBarSurface: vi.fn(async () => true),
}));

const show = prepareTestPage();
const setBars = vi.mocked(setNativeScreenSystemBarSurface);
// A reset drops the recorded calls and the prepared answer together, so the answer has to be given
// again before each test. Without the reset, "last called with" could see a call from the test
// before.
beforeEach(() => setBars.mockReset().mockResolvedValue(true));

/**
 * Plays the part of the settings' form. An edit may be a plain patch or a function of the current
 * settings; the function gets the latest state, so two edits in a row build on each other. The
 * result is normalized before the editor sees it again.
 */
function Editor({ mark = { enabled: true, text: "El Faro" } }) {
  const [settings, setSettings] = useState(() => normalizeCatalogWatermark(mark));
  return (
    <CatalogWatermarkEditorModal
      settings={settings}
      updateWatermark={(patch) =>
        setSettings((current) =>
          normalizeCatalogWatermark({ ...current, ...(typeof patch === "function" ? patch(current) : patch) }),
        )
      }
      storeName="El Faro"
      logoCandidate=""
      sampleImage=""
      onClose={() => {}}
    />
  );
}

// With a colour in the page's property, closing the editor hands that same colour to both bars.
// With an empty property there is no colour to give back, so the first argument is false and the
// second doesn't matter.
test.each([
  { surface: "#ffffff", back: [true, { surfaceColor: "#ffffff", navigationBarColor: "#ffffff" }] },
  { surface: "", back: [false, expect.anything()] },
])("the phone's own bars get the colour “$surface” back from the editor", async ({ surface, back }) => {
  document.body.style.setProperty("--quorvi-store-settings-system-surface", surface);
  await act(async () => show(<Editor />));
  const colour = "#f9fafb";
  expect(setBars).toHaveBeenLastCalledWith(true, { surfaceColor: colour, navigationBarColor: colour });
  // Showing nothing removes the editor, so the next expectation is about what its cleanup sends to
  // the bars.
  show(null);
  expect(setBars).toHaveBeenLastCalledWith(...back);
});

// The logo button is disabled because this store has no logo. The added picture takes index 1 and
// is selected at once, so the delete button takes out that one. The text field at the end proves
// that the first layer is the one left.
test("a mark has one layer or two, each with its own tab", async () => {
  await act(async () => show(<Editor />));
  // Reads the tabs from the DOM at each call, as the list changes between the expectations.
  const listTabs = () => [...document.querySelectorAll("[role=tab]")].map(({ textContent }) => textContent);
  expect(findButton("Logo").disabled).toBe(true);
  click(findButton("Añadir imagen"));
  expect(listTabs()).toEqual(["Marca 1 · Texto", "Marca 2 · Imagen"]);
  expect(find("[role=tab][aria-selected=true]").textContent).toBe("Marca 2 · Imagen");
  click(findButton("Eliminar esta marca"));
  expect(listTabs()).toEqual(["Marca 1 · Texto"]);
  expect(find<HTMLInputElement>("[placeholder]").value).toBe("El Faro");
});

test("a mark that is switched on here says the store's name until somebody writes another", async () => {
  // The mark starts switched off and without words, so the name seen after the click can only come
  // from switching it on.
  await act(async () => show(<Editor mark={{ enabled: false, text: "" }} />));
  click(find("[role=switch]"));
  expect(find("[data-watermark-layer]").textContent).toBe("El Faro");
});
