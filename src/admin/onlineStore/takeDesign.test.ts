import { expect, test } from "vitest";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../store-design/builderDocument";
import { createPremiumSection } from "../../store-design/editing/documentChanges";
import { createPremiumBuilderPage } from "../../store-design/editing/pages";
import { publishPremiumBuilder } from "../../store-design/editing/publication";
import { buildPublicPremiumStoreConfig } from "../../store-design/publicConfig";
import type { PremiumStoreConfig } from "../../store-design/storeConfig";
import { designSampleStore } from "../../store-design/testing/designStore";
import { readStoreSettings, writeStoreSettings } from "../settings/storeSettingsForm";
import { readComingStore, readDesign, slimDesign, takeDesign } from "./takeDesign";

const store = { id: "s1", name: "Luna", premiumStoreConfig: designSampleStore() };
const form = readStoreSettings(store, { primaryColor: "", darkModeEnabled: false, textScale: 1 });

const edit = (design: PremiumStoreConfig, change: (builder: PremiumBuilder) => PremiumBuilder): PremiumStoreConfig => ({
  ...design,
  builder: change(design.builder as PremiumBuilder),
});
const addPage = (title: string) => (builder: PremiumBuilder) => createPremiumBuilderPage(builder, { title });

test("a design goes from the form to the designer and back, and buyers get what was published", () => {
  const design = readDesign(readComingStore(form, store));
  expect(takeDesign(design, form, store).changes).toEqual({});

  const published = edit(edit(design, addPage("Marzo")), (builder) => publishPremiumBuilder(builder).builder);
  const first = { ...form, ...takeDesign(published, form, store).changes };
  const again = readDesign(readComingStore(first, store));
  expect(again).toEqual({ ...published, enabled: true });
  const second = { ...first, ...takeDesign(edit(again, addPage("Abril")), first, store).changes };

  const saved = { ...store, ...writeStoreSettings(second, store) };
  expect(JSON.stringify(readDesign(saved))).toContain("Abril");
  const shown = JSON.stringify(buildPublicPremiumStoreConfig(saved.premiumStoreConfig, saved));
  expect(shown).toContain("Marzo");
  expect(shown).not.toContain("Abril");
});

test("a design that the store has no room for may fit without the sections that stand on no page", () => {
  const text = "Hecho a mano. ".repeat(14);
  const elements = Array.from({ length: 120 }, (_, place) => ({
    id: `text-${place}`,
    nodeType: "element",
    kind: "text",
    props: { text },
  }));
  const layoutTree = [
    { id: "s", nodeType: "section", children: [{ id: "c", nodeType: "container", mode: "flex", children: elements }] },
  ];
  const large = edit(designSampleStore(), (builder) => {
    const sections = { ...builder.sections };
    for (let count = 0; count < 8; count++) {
      const section = createPremiumSection("layout", sections, { settings: { layoutTree } });
      sections[section.id] = section;
    }
    return normalizePremiumBuilder({ ...builder, sections });
  });
  expect(takeDesign(large, form, store).excessPercent).toBeGreaterThan(0);
  const slim = slimDesign(large);
  expect(slim.removedCount).toBe(8);
  expect(slim.design.builder?.sections).toEqual(designSampleStore().builder?.sections);
  expect(takeDesign(slim.design, form, store).excessPercent).toBe(0);
});
