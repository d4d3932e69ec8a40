/*
 * Checks the path of a design from the settings form to the designer and back, and what buyers get
 * from the result. The first tests follow single cases: a published and an unpublished page, a
 * design saved elsewhere, and a record that is too large. The last one runs random sequences of
 * actions and compares the public design with a simple model after every step. The tests start
 * from the same sample store and the form read from it, and none of them changes these two.
 */
import { expect, test } from "vitest";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { SeededChoice } from "../../core/runtime/testing/seededChoice";
import {
  addPremiumRestorePoint,
  type PremiumRestorePoint,
  restorePremiumDraft,
} from "../../online-store/builder/drafts/restorePoints";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../store-design/builderDocument";
import { createPremiumSection } from "../../store-design/editing/documentChanges";
import { createPremiumBuilderPage, updatePremiumBuilderPage } from "../../store-design/editing/pages";
import { publishPremiumBuilder } from "../../store-design/editing/publication";
import { buildPublicPremiumStoreConfig } from "../../store-design/publicConfig";
import type { PremiumStoreConfig } from "../../store-design/storeConfig";
import { designSampleStore } from "../../store-design/testing/designStore";
import { readStoreSettings, writeStoreSettings } from "../settings/storeSettingsForm";
import { findOtherDesign, readComingStore, readDesign, slimDesign, takeDesign } from "./takeDesign";

const store = { id: "s1", name: "Luna", premiumStoreConfig: designSampleStore() };
const form = readStoreSettings(store, { primaryColor: "", darkModeEnabled: false, textScale: 1 });

/**
 * Returns a new design and leaves the given one as it is, so one opened design can be the start of
 * several versions.
 */
const edit = (design: PremiumStoreConfig, change: (builder: PremiumBuilder) => PremiumBuilder): PremiumStoreConfig => ({
  ...design,
  builder: change(design.builder as PremiumBuilder),
});
const addPage = (title: string) => (builder: PremiumBuilder) => createPremiumBuilderPage(builder, { title });

test("a design goes from the form to the designer and back, and buyers get what was published", () => {
  const design = readDesign(readComingStore(form, store));
  // Handing back the design just as it was read makes no changes in the form.
  expect(takeDesign(design, form, store).changes).toEqual({});

  // Marzo is added and then published. Abril, further down, is only added, so it must stay in the
  // draft and out of what buyers see.
  const published = edit(edit(design, addPage("Marzo")), (builder) => publishPremiumBuilder(builder).builder);
  const first = { ...form, ...takeDesign(published, form, store).changes };
  const again = readDesign(readComingStore(first, store));
  expect(again).toEqual({ ...published, enabled: true });
  // The open page and the device mode only say what the designer is showing. Changing them doesn't
  // count as a change of the design.
  const lookedAround = edit(again, (builder) => ({ ...builder, activePageId: "about", deviceMode: "mobile" }));
  expect(takeDesign(lookedAround, first, store).changes).toEqual({});
  const second = { ...first, ...takeDesign(edit(again, addPage("Abril")), first, store).changes };

  // Up to here everything happened in the form. This writes it into the store's record, from which
  // both the draft and the public design are then read.
  const saved = { ...store, ...writeStoreSettings(second, store) };
  expect(JSON.stringify(readDesign(saved))).toContain("Abril");
  const shown = JSON.stringify(buildPublicPremiumStoreConfig(saved.premiumStoreConfig, saved));
  expect(shown).toContain("Marzo");
  expect(shown).not.toContain("Abril");
});

test("a design that somebody else saved meanwhile is found before another takes its place", () => {
  const opened = readDesign(store);
  const mine = edit(opened, addPage("Mía"));
  // Plays another window that starts from the same form, takes a design and saves the settings.
  const saveElsewhere = (design: PremiumStoreConfig) => ({
    ...store,
    ...writeStoreSettings({ ...form, ...takeDesign(design, form, store).changes }, store),
  });
  const theirs = saveElsewhere(edit(opened, addPage("Suya")));
  // The saved design differs from both the opened one and mine, so it is returned. Its added page
  // comes last.
  expect(findOtherDesign(mine, opened, theirs)?.builder?.pages.at(-1)?.title).toBe("Suya");
  // In the next three cases nothing would be lost: nobody saved, somebody saved the very same
  // design, or the other save only changed what the designer was showing.
  expect(findOtherDesign(mine, opened, store)).toBeUndefined();
  expect(findOtherDesign(mine, opened, saveElsewhere(mine))).toBeUndefined();
  const lookedAround = edit(opened, (builder) => ({ ...builder, activePageId: "about", deviceMode: "mobile" }));
  expect(findOtherDesign(mine, opened, saveElsewhere(lookedAround))).toBeUndefined();
});

test("a design that the store has no room for may fit without the sections that stand on no page", () => {
  // The phrase has 14 characters, so each text has 14 × 14 = 196. With 120 texts a section holds
  // 23,520 characters, and eight sections hold 188,160 before the JSON around them is counted.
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
    // The sections go into the builder's record but onto no page, which is what makes them
    // removable.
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
  // The sections that the sample design had at the start are all still there.
  expect(slim.design.builder?.sections).toEqual(designSampleStore().builder?.sections);
  expect(takeDesign(slim.design, form, store).excessPercent).toBe(0);
});

test.each([1, 2, 3])(
  "whatever is designed, restored, saved and thrown away, buyers see what was published (%s)",
  (seed) => {
    const choice = new SeededChoice(seed);
    const show = (config: unknown) => JSON.stringify(buildPublicPremiumStoreConfig(config, store));
    const device = { primaryColor: "", darkModeEnabled: false, textScale: 1 };
    let saved: StoreRecord = store;
    let typed = form;
    let points: PremiumRestorePoint[] = [];
    // The model: what buyers should see from the saved store and from the form. Publishing changes
    // only the form's view, saving the settings copies it to the store's view, and discarding
    // copies it back. The other actions must leave both alone.
    let [savedView, typedView] = [show(store.premiumStoreConfig), show(store.premiumStoreConfig)];
    // Puts a design into the form as the designer does, and adds a restore point for it.
    const take = (design: PremiumStoreConfig) => {
      typed = { ...typed, ...takeDesign(design, typed, saved).changes };
      points = addPremiumRestorePoint(points, design, saved);
    };
    const actions = {
      design: (design: PremiumStoreConfig, step: number) =>
        take(edit(design, (builder) => updatePremiumBuilderPage(builder, "home", { title: `Paso ${step}` }))),
      brand: (design: PremiumStoreConfig, step: number) =>
        take({ ...design, brand: { ...design.brand, slogan: `Lema ${step}` } }),
      // Before the first point exists, the id is undefined. When nothing can be restored, the
      // current design is taken instead.
      restore: (design: PremiumStoreConfig) =>
        take(restorePremiumDraft(points, points[choice.number(points.length || 1)]?.id, design, saved) ?? design),
      publish: (design: PremiumStoreConfig, step: number) => {
        const published = edit(design, (builder) => publishPremiumBuilder(builder, { version: `v${step}` }).builder);
        take(published);
        typedView = show(published);
      },
      saveSettings: () => {
        // The trip through JSON drops undefined fields and shared references, so the next steps
        // work with plain stored data.
        saved = JSON.parse(JSON.stringify({ ...saved, ...writeStoreSettings(typed, saved) }));
        typed = readStoreSettings(saved, device);
        savedView = typedView;
      },
      discard: () => {
        typed = readStoreSettings(saved, device);
        typedView = savedView;
      },
    };
    for (let step = 1; step <= 40; step++) {
      const name = choice.of(Object.keys(actions) as (keyof typeof actions)[]);
      // Each action starts from the design that the designer would open at that moment, with
      // unsaved changes of the form included.
      actions[name](readDesign(readComingStore(typed, saved)), step);
      // Both views are checked after every step, so a failure names the first action that broke
      // one of them.
      expect(show(saved.premiumStoreConfig) === savedView, `the store after step ${step}, ${name}`).toBe(true);
      expect(show(typed.premiumStoreConfig) === typedView, `the form after step ${step}, ${name}`).toBe(true);
    }
  },
);
