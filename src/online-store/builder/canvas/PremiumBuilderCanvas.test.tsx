import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { toStorefrontCatalog } from "../../../catalog/snapshot/storefrontCatalog";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../../store-design/builderDocument";
import { normalizePremiumBuilderSection } from "../../../store-design/builderSection";
import { premiumStorefrontStyles } from "../../../store-design/builderTheme";
import { designSampleStore } from "../../../store-design/testing/designStore";
import { click, find, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { BenefitsSection } from "../../storefront/builderSections/BenefitsSection";
import { PremiumBuilderCanvas } from "./PremiumBuilderCanvas";

const show = prepareTestPage();

vi.mock(import("../../storefront/builderSections/BenefitsSection"), async (load) => {
  const { BenefitsSection: Section } = await load();
  return { BenefitsSection: vi.fn(Section) };
});

const handlers = {
  onSelect: vi.fn(),
  onImageEdit: vi.fn(),
  onSectionMove: vi.fn(),
  onSectionDuplicate: vi.fn(),
  onSectionRemove: vi.fn(),
  onPreviewNavigate: vi.fn(),
};

const products = ["Ruana", "Mochila"].map((name, place) => ({
  id: name,
  name,
  price: 90_000,
  stock: 4,
  categoryId: "lana",
  image: place === 0 ? "https://fotos.example/ruana.webp" : "",
}));
const categories = [{ id: "lana", name: "Lana" }];

interface Shown {
  builder?: PremiumBuilder;
  goods?: { products: object[]; categories: object[] };
  selectedId?: string;
  previewMode?: boolean;
}

const config = designSampleStore();
const sample = config.builder as PremiumBuilder;

const change = (id: string, patch: object): PremiumBuilder => {
  const section = normalizePremiumBuilderSection({ ...sample.sections[id], ...patch });
  return normalizePremiumBuilder({ ...sample, sections: { ...sample.sections, [id]: section } });
};
const set = (id: string, settings: object) =>
  change(id, { settings: { ...sample.sections[id]?.settings, ...settings } });

/** The page in its own window, once that is there. */
async function open({ builder = sample, goods = { products, categories }, selectedId = "", previewMode }: Shown = {}) {
  const snapshot = { catalogId: "lana", store: { name: "Lana" }, settings: {}, ...goods };
  const catalog = toStorefrontCatalog(snapshot as Parameters<typeof toStorefrontCatalog>[0]);
  const draw = (shown: PremiumBuilder) =>
    show(
      <PremiumBuilderCanvas
        {...handlers}
        {...{ catalog, selectedId, previewMode }}
        builder={shown}
        premiumConfig={config}
      />,
    );
  draw(builder);
  const frame = find<HTMLIFrameElement>("iframe");
  await vi.waitFor(async () => {
    await act(async () => {});
    expect(frame.contentDocument?.querySelector("main")).not.toBeNull();
  });
  const pick = (selector: string) => {
    const found = frame.contentDocument?.querySelector<HTMLElement>(selector);
    if (!found) throw new Error(`Nothing on the canvas is ${selector}`);
    return found;
  };
  return { pick, draw, page: pick("[data-premium-builder-page-surface]") };
}

const SECTION = (id: string) => `#builder-section-${id}`;

beforeEach(() => {
  vi.clearAllMocks();
  Object.assign(HTMLImageElement.prototype, { decode: async () => {} });
  document.addEventListener(
    "load",
    ({ target }) => prepareWindow((target as HTMLIFrameElement).contentWindow as Window),
    {
      capture: true,
      once: true,
    },
  );
});

/** It has no layout, and takes no signals from the window around it. */
function prepareWindow(inner: Window) {
  const listen = inner.addEventListener.bind(inner);
  Object.assign(inner, {
    matchMedia: () => ({ matches: true, addEventListener() {}, removeEventListener() {} }),
    addEventListener: (type: string, listener: EventListener, { capture = false } = {}) =>
      listen(type, listener, { capture }),
  });
}

test.each(premiumStorefrontStyles)("in %s what is pressed is chosen, and nothing else happens", async (style) => {
  const { pick } = await open({ builder: { ...sample, theme: { ...sample.theme, storefrontStyle: style } } });
  const link = pick(`${SECTION("hero")} a`);
  const press = new MouseEvent("click", { bubbles: true, cancelable: true });
  act(() => void link.dispatchEvent(press));
  expect(press.defaultPrevented).toBe(true);
  expect(handlers.onSelect).toHaveBeenLastCalledWith("hero", "content");

  click(pick(`${SECTION("featuredProducts")} img`));
  expect(handlers.onSelect).toHaveBeenLastCalledWith("featuredProducts", "media");
  click(pick(`${SECTION("header")} a`));
  expect(handlers.onSelect).toHaveBeenLastCalledWith("header", "content");
  click(find("[data-premium-builder-canvas]"));
  expect(handlers.onSelect).toHaveBeenLastCalledWith("", "content");
});

test("a letter typed into one section draws that section alone", async () => {
  const { draw } = await open();
  const drawn = vi.mocked(BenefitsSection).mock.calls.length;
  draw(set("textImage", { title: "Otra historia" }));
  draw(set("hero", { title: "Otra portada" }));
  expect(BenefitsSection).toHaveBeenCalledTimes(drawn);
  draw(set("benefits", { title: "Otras razones" }));
  expect(vi.mocked(BenefitsSection).mock.calls.length).toBeGreaterThan(drawn);
});
