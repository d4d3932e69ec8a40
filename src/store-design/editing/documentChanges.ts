import type { PremiumBuilder } from "../builderDocument";
import type { PremiumBuilderPage } from "../builderPage";
import { normalizePremiumBuilderSection, type PremiumBuilderSection } from "../builderSection";
import { getPremiumBuilderPage } from "../documentPages";
import { cleanPremiumText, makeUniquePremiumId } from "../documentText";
import type { PremiumSectionType } from "../sectionTypes";

/** Changes the document, which becomes a draft. Visitors see the change once it is published again. */
export function changePremiumBuilder(document: PremiumBuilder, changes: Partial<PremiumBuilder>): PremiumBuilder {
  const publish = { ...document.publish, status: "draft" as const, draftUpdatedAt: new Date().toISOString() };
  return { ...document, ...changes, publish };
}

export function replacePremiumBuilderPage(document: PremiumBuilder, page: PremiumBuilderPage): PremiumBuilder {
  return { ...document, pages: document.pages.map((other) => (other.id === page.id ? page : other)) };
}

/** Changes the order or the sections of the page that the owner is working on. */
export function changeActivePageSections(
  document: PremiumBuilder,
  sectionIds: string[],
  sections: PremiumBuilder["sections"] = document.sections,
): PremiumBuilder {
  const page = { ...getPremiumBuilderPage(document), sectionIds };
  return changePremiumBuilder(replacePremiumBuilderPage(document, page), { sections });
}

/** Creates a section with a free id, which still has to be added to the document. */
export function createPremiumSection(
  type: PremiumSectionType,
  sections: PremiumBuilder["sections"],
  contents: { [Name in keyof PremiumBuilderSection]?: unknown } = {},
): PremiumBuilderSection {
  const id = makeUniquePremiumId(type, new Set(Object.keys(sections)), "section");
  return normalizePremiumBuilderSection({ ...contents, id, type, visible: true, locked: false });
}

const COPY_MARK = " copia";

/** Marks a name as that of a copy. A long name is shortened, so that the mark always fits. */
export const addCopyMark = (name: string, maxLength: number): string =>
  cleanPremiumText(name, maxLength - COPY_MARK.length) + COPY_MARK;
