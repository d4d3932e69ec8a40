/*
 * Drives the builder's handlers with pseudo-random edits and checks after each step that the draft
 * is still sound. The seed settles the starting style and the sequence of actions; each action
 * goes through the same session store that the checks then read. Edits must keep the numbered
 * texts typed so far, while journeys such as undo or reload may bring back an older state. Saved
 * designs land in the shop's stored configuration, from which the public view is rebuilt, so a
 * plain save can be told apart from a publication.
 */
import { expect, test } from "vitest";
import { createStore } from "zustand/vanilla";
import type { StorefrontCatalog } from "../../catalog/snapshot/storefrontCatalog";
import { SeededChoice } from "../../core/runtime/testing/seededChoice";
import { type PremiumStorefrontStyle, premiumStorefrontStyles } from "../../store-design/builderTheme";
import { keepPublicPremiumDesign } from "../../store-design/editing/publicDesign";
import { buildPublicPremiumStoreConfig } from "../../store-design/publicConfig";
import { premiumPublicSectionTypes } from "../../store-design/sectionTypes";
import { normalizePremiumStoreConfig, type PremiumStoreConfig } from "../../store-design/storeConfig";
import { premiumSectionPacks } from "../../store-design/templates/sectionPacks";
import { designSampleStore } from "../../store-design/testing/designStore";
import { getSessionBuilder, openEditingSession } from "./editingSession";
import { listPremiumTemplates } from "./templates/storeTemplates";
import { createBuilderHandlers } from "./useBuilderHandlers";

/**
 * A multiple of 40, so the publication at the end of each 40 steps falls on steps 39, 79 and 119,
 * the last one being the final step.
 */
const STEPS = 120;
const store = { id: "luz", name: "Luz del Sur", publicSlug: "luz-del-sur" };

/**
 * Stands in for the settings around the designer: they store the designs that it saves, and can publish the catalog at
 * any time.
 */
function openShop(style: PremiumStorefrontStyle) {
  // The public view is computed from this variable and onSave is what reassigns it, so a
  // publication has to pass through onSave to become visible.
  let stored: PremiumStoreConfig = designSampleStore(style);
  const open = (config = stored) => {
    const session = createStore(() => openEditingSession({ store, config }));
    const onSave = (config: PremiumStoreConfig) => {
      // The previously stored design goes in next to the new one, so the result can depend on
      // both. The JSON round trip cuts references shared with the live draft, so later edits can't
      // reach what is stored.
      stored = JSON.parse(JSON.stringify(keepPublicPremiumDesign(config, stored, store)));
      return true;
    };
    // Built once per opening: premiumStoreConfig stays the design stored at that moment, even
    // after later saves or when the session starts from another config.
    const props = { catalog: {} as StorefrontCatalog, store, premiumStoreConfig: stored, previewUrl: "" };
    const getProps = () => ({ ...props, onSave, onClose: () => {}, onOpenQuorviMenu: () => {} });
    return { session, handlers: createBuilderHandlers({ session, getProps }) };
  };
  return { open, readPublic: () => JSON.stringify(buildPublicPremiumStoreConfig(stored, store)) };
}

test.each([1, 2, 3, 4])(
  "however somebody designs (%i), the draft holds, what they typed stays, and buyers see what was published",
  (seed) => {
    const choice = new SeededChoice(seed);
    const shop = openShop(choice.of(premiumStorefrontStyles));
    // Both are reassigned by the reload journey. The closures below read the variables when they
    // run, so they follow the new session.
    let { session, handlers } = shop.open();
    let published = shop.readPublic();
    let typedCount = 0;
    const read = () => getSessionBuilder(session.getState());
    // Picks from the whole document, so header, footer and sections of other pages come up too,
    // and the handlers have to cope with them.
    const pickSection = () => choice.of(Object.keys(read().sections));
    // Lists of products are left out, since a template replaces their titles by its own.
    const pickWritten = () =>
      choice.of(Object.values(read().sections).filter(({ type }) => type !== "catalog" && type !== "featuredProducts"))
        .id;
    const pickPage = () => choice.of(read().pages).id;

    const edits = {
      // The growing number makes each typed text unique, so a lost one can be recognised by its
      // words alone.
      type: () => handlers.onSectionSettingsPatch(pickWritten(), { title: `Título ${++typedCount}` }),
      rename: () => handlers.onSectionPatch(pickSection(), { label: `Nombre ${++typedCount}` }),
      colour: () =>
        handlers.onThemePatch({ palette: { ...read().theme.palette, primary: choice.of(["#0f766e", "#b91c1c"]) } }),
      move: () => handlers.onSectionMove(pickSection(), choice.of([-1, 1])),
      // The two picks are independent and can name the same section, which covers a drop onto
      // itself.
      drop: () => handlers.onSectionDrop(pickSection(), pickSection(), choice.of(["before", "after"])),
      copy: () => handlers.onSectionDuplicate(pickSection()),
      remove: () => handlers.onSectionRemove(pickSection()),
      hide: () => handlers.onSectionToggle(pickSection()),
      insert: () => handlers.onInsertSection(choice.of(premiumPublicSectionTypes)),
      save: () => handlers.onSaveReusable(pickSection()),
      reuse: () => handlers.onInsertReusable(choice.of(read().blocks.savedSections).id),
      detach: () => handlers.onDetachComponent(pickSection()),
      pack: () => handlers.onInsertPack(choice.of(premiumSectionPacks).id),
      page: () => handlers.onCreatePage({ title: `Página ${++typedCount}` }),
      copyPage: () => handlers.onPageDuplicate(pickPage()),
      goToPage: () => handlers.onSelectPage(pickPage()),
      hidePage: () => handlers.onPagePatch(pickPage(), { visible: choice.of([true, false]) }),
      template: () => handlers.onApplyTemplate(choice.of(listPremiumTemplates()).id),
    };
    const journeys = {
      undo: () => handlers.onUndo(),
      redo: () => handlers.onRedo(),
      restore: () => handlers.onRestore(choice.of(session.getState().restorePoints).id),
      // Exporting and at once importing has to succeed for whatever draft the earlier steps have
      // produced.
      takeAlong: () => expect(handlers.onImportDraft(handlers.onExportDraft())).toMatchObject({ ok: true }),
      reload: () => {
        // Imitates closing and reopening: the draft and restore points pass through JSON, and the
        // rest of the session starts afresh. setState merges, so it replaces restorePoints alone.
        const { draft, restorePoints } = session.getState();
        ({ session, handlers } = shop.open(JSON.parse(JSON.stringify(draft))));
        session.setState({ restorePoints: JSON.parse(JSON.stringify(restorePoints)) });
      },
      keep: () => handlers.onSave(),
    };

    for (let step = 0; step < STEPS; step++) {
      const before = listTyped(session.getState().draft);
      // Edits are listed twice, which makes 36 of the 42 entries edits and leaves 6 for journeys.
      const name = choice.of([...Object.keys(edits), ...Object.keys(edits), ...Object.keys(journeys)]);
      const isEdit = name in edits;
      ({ ...edits, ...journeys })[name as keyof typeof edits]();

      const { draft } = session.getState();
      const stored = JSON.parse(JSON.stringify(draft));
      // The draft must be a fixed point of the normalizer: stored as JSON and read back, it comes
      // out equal. The message names the action and step of a failure.
      expect(normalizePremiumStoreConfig(stored, store), `${name} at ${step}`).toEqual(draft);
      expect(findBrokenPages(read()), `${name} at ${step}`).toEqual([]);
      const after = listTyped(draft);
      // Removing or hiding a section counts as an edit as well, so its texts must remain somewhere
      // in the builder document.
      const lost = isEdit ? [...before].filter((text) => !after.has(text)) : [];
      // Only a new title or name may replace an earlier one.
      expect(lost.length, `${name} at ${step} lost ${lost}`).toBeLessThanOrEqual(
        ["type", "rename"].includes(name) ? 1 : 0,
      );
      // Saving a draft must leave the public view as it was at the last publication.
      if (name === "keep") expect(shop.readPublic() === published, `${name} at ${step}`).toBe(true);

      if (step % 40 === 39) {
        handlers.onPublish();
        // Publication may be held back, and then the published text stays the reference. Once
        // confirmed, the public view has to differ from the former one.
        if (session.getState().isReviewOpen) {
          handlers.onConfirmPublish();
          expect(shop.readPublic()).not.toBe(published);
          published = shop.readPublic();
        }
      }
    }
  },
);

/**
 * Copies of a text collapse in the set, so losing one of two copies is no loss. match gives null
 * when nothing was typed yet, hence the empty list.
 */
const listTyped = (draft: PremiumStoreConfig) =>
  new Set(JSON.stringify(draft.builder).match(/(Título|Nombre|Página) \d+/g) ?? []);

/**
 * Returns the ids of pages that don't start with the header, end with the footer, name sections
 * once and refer to existing ones. For example, header, hero, hero, footer has four ids but three
 * distinct ones, so that page is reported.
 */
function findBrokenPages({ pages, sections }: ReturnType<typeof getSessionBuilder>): string[] {
  const isWhole = ({ sectionIds }: (typeof pages)[number]) =>
    sectionIds[0] === "header" &&
    sectionIds.at(-1) === "footer" &&
    new Set(sectionIds).size === sectionIds.length &&
    sectionIds.every((id) => Object.hasOwn(sections, id));
  return pages.filter((page) => !isWhole(page)).map(({ id }) => id);
}
