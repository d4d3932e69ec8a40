/*
 * Runs the builder's handlers against a real editing session to check that shared components never
 * cost a page its contents. A setup helper registers one banner and inserts it on two pages. The
 * tests then change, follow, detach or remove the component through the handlers and compare the
 * section settings before and after, including across undo and redo.
 */
import { expect, test } from "vitest";
import { createStore } from "zustand/vanilla";
import { toFields } from "../../../core/rules/cloudValues";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import {
  createPremiumComponentInstance,
  normalizePremiumComponentInstanceAgainstRegistry,
  type PremiumComponentInstance,
} from "../../../store-design/componentInstances";
import {
  getPremiumComponentDefinition,
  type PremiumComponentDefinition,
  type PremiumComponentRegistry,
} from "../../../store-design/components";
import { createDefaultPremiumLayoutTree } from "../../../store-design/layoutTree";
import { designSampleStore } from "../../../store-design/testing/designStore";
import type { PremiumStoreBuilderProps } from "../builderProps";
import { getSessionBuilder, openEditingSession } from "../editingSession";
import { createBuilderHandlers } from "../useBuilderHandlers";
import { createComponent, removeComponent, setVariantValue } from "./componentLibrary";

/** Opens a designer with the same banner on the first page and on "Nosotros". */
function openDesigner() {
  // The handlers work on a store without any rendering, and the state is read afresh through
  // functions because each change may replace it.
  const store = { id: "luz" };
  const session = createStore(() => openEditingSession({ store, config: designSampleStore() }));
  const handlers = createBuilderHandlers({ session, getProps: () => ({ store }) as PremiumStoreBuilderProps });
  const read = () => getSessionBuilder(session.getState());
  const readRegistry = () => read().blocks.componentRegistry as PremiumComponentRegistry;
  const { registry } = createComponent({ version: 1, components: [] }, "Banner", createDefaultPremiumLayoutTree());
  // The banner has to be in the registry before the loop, which reads its definition from there
  // for each use.
  handlers.onComponentRegistryChange(registry);
  const readBanner = () => getPremiumComponentDefinition(readRegistry(), "banner") as PremiumComponentDefinition;
  const sections = ["home", "about"].map((pageId) => {
    handlers.onSelectPage(pageId);
    const instance = createPremiumComponentInstance(readBanner(), { instanceId: `use-${pageId}` });
    handlers.onInsertGlobalComponent(instance, readBanner());
    // Inserting selects the new section, so the selected id is how the test learns which section
    // it got.
    return session.getState().selectedId;
  });
  return { session, handlers, read, readRegistry, readBanner, sections };
}

/** Lists what visitors read on each page, section by section. */
const listContents = ({ pages, sections }: PremiumBuilder) =>
  pages.map(({ id, sectionIds }) => [id, sectionIds.map((section) => sections[section]?.settings)]);

test("nothing vanishes from any page when the change of a shared component is undone, done again and undone", () => {
  const { session, handlers, read, readRegistry, readBanner, sections } = openDesigner();
  const [home = "", about = ""] = sections;
  const readTitle = (id: string) => JSON.stringify(read().sections[id]?.settings).includes("Domingo de mercado");
  // Holds one snapshot per state: the start, then one after each step, four in all.
  const seen = [listContents(read())];
  // Each step must make exactly one entry in the undo history, or the walk back below would get
  // out of line with the snapshots.
  const step = (act: () => void) => {
    act();
    seen.push(listContents(read()));
  };
  // Changes the registry alone; neither use has taken over the new title yet.
  step(() =>
    handlers.onComponentRegistryChange(
      setVariantValue(readRegistry(), readBanner(), "base", "text", "Domingo de mercado").registry,
    ),
  );
  step(() => {
    handlers.onSelect(home);
    const { componentInstance } = toFields(read().sections[home]?.settings);
    // Brings the use on the home page up to the registry's current component. The handler is given
    // only the instance, so the section has to be selected first.
    const followed = normalizePremiumComponentInstanceAgainstRegistry(readRegistry(), componentInstance);
    handlers.onGlobalComponentInstanceChange(followed as PremiumComponentInstance);
  });
  // Only the use that followed shows the new title; the other waits until it is updated itself.
  expect([readTitle(home), readTitle(about)]).toEqual([true, false]);
  step(() => handlers.onDetachGlobalInstance(about));

  // The last snapshot is the present state, so going back starts at the one before it: 2, 1, 0.
  for (let back = seen.length - 2; back >= 0; back--) {
    handlers.onUndo();
    expect(listContents(read())).toEqual(seen[back]);
  }
  // Skips the starting state, which the undo loop has just reached.
  for (const contents of seen.slice(1)) {
    handlers.onRedo();
    expect(listContents(read())).toEqual(contents);
  }
  // One more undo after the redos shows that they left the history usable.
  handlers.onUndo();
  expect(listContents(read())).toEqual(seen.at(-2));
  expect(session.getState().draft.builder).not.toBeNull();
});

test("a section keeps its layout when its component leaves the library, and can be edited again", () => {
  const { handlers, read, readRegistry, readBanner, sections } = openDesigner();
  const [home = ""] = sections;
  const readHome = () => read().sections[home]?.settings as { layoutTree: object; componentInstance: object };
  // Read before the removal, to have the layout that must survive it.
  const { layoutTree } = readHome();
  // The removal comes first, so detaching can't find the component in the registry.
  handlers.onComponentRegistryChange(removeComponent(readRegistry(), readBanner()));
  handlers.onDetachGlobalInstance(home);
  expect(readHome()).toMatchObject({ layoutTree, componentInstance: { detached: true, layout: layoutTree } });
});
