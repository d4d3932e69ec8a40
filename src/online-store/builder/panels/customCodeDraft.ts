import { cutText, toText } from "../../../core/rules/text";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumBuilderSection } from "../../../store-design/builderSection";
import { LONGEST_CODE } from "../../../store-design/customCode";
import { listPremiumPageSections } from "../../../store-design/documentPages";
import { createPremiumSection } from "../../../store-design/editing/documentChanges";
import {
  defaultPremiumCustomCodeWidget,
  PREMIUM_PAGE_WIDGET_LIMIT,
  type PremiumCustomCodeDraft,
} from "../builderTables";
import { patchPremiumSection, placeOnActivePage } from "../editingOperations";

/** A function that is being written. It becomes part of the page once it is saved. */
export interface CodeComposer {
  isOpen: boolean;
  draft: PremiumCustomCodeDraft;
  /** The result of the last action. */
  feedback: string;
}

export const closedComposer: CodeComposer = { isOpen: false, draft: defaultPremiumCustomCodeWidget, feedback: "" };

type CodeSection = PremiumBuilderSection<"programmableWidget">;

/** Lists the functions of the active page, including hidden ones. */
export const listPageFunctions = (builder: PremiumBuilder): CodeSection[] =>
  listPremiumPageSections(builder).filter((section) => section.type === "programmableWidget");

/**
 * Returns why the active page can't have another function, or an empty text. Buyers would never see one beyond the
 * limit.
 */
export const describeFunctionLimit = (builder: PremiumBuilder): string =>
  listPageFunctions(builder).length < PREMIUM_PAGE_WIDGET_LIMIT
    ? ""
    : `Esta pagina ya tiene el maximo de ${PREMIUM_PAGE_WIDGET_LIMIT} funciones programadas.`;

export function startCode(composer: CodeComposer, builder: PremiumBuilder): CodeComposer {
  const feedback = describeFunctionLimit(builder);
  return feedback ? { ...composer, feedback } : { ...closedComposer, isOpen: true };
}

export function editCode({ id, label, settings }: CodeSection): CodeComposer {
  const { title, code, height } = settings;
  const draft = { sectionId: id, title: title || label || defaultPremiumCustomCodeWidget.title, code, height };
  return { isOpen: true, draft, feedback: "" };
}

interface SavedCode {
  composer: CodeComposer;
  /** The new document, or the former one when there is nothing to save. */
  builder: PremiumBuilder;
  /** The id of the saved section; empty when there is nothing to save. */
  sectionId: string;
}

export function saveCode(composer: CodeComposer, builder: PremiumBuilder): SavedCode {
  const { sectionId, height } = composer.draft;
  const code = composer.draft.code.trim();
  if (!code) {
    const feedback = "Ingresa el codigo de la funcion antes de agregarla.";
    return { composer: { ...composer, feedback }, builder, sectionId: "" };
  }
  const label = cutText(toText(composer.draft.title).trim(), 90) || defaultPremiumCustomCodeWidget.title;
  const settings = { title: label, code, height };
  const close = (done: string) => ({ ...composer, isOpen: false, feedback: done + warnOfCut(code) });
  if (Object.hasOwn(builder.sections, sectionId)) {
    const changed = patchPremiumSection(builder, sectionId, { label, settings });
    return { composer: close("Funcion actualizada en el borrador."), builder: changed, sectionId };
  }
  const section = createPremiumSection("programmableWidget", builder.sections, { label, settings });
  return {
    composer: close("Funcion agregada al borrador de esta pagina."),
    builder: placeOnActivePage(builder, section),
    sectionId: section.id,
  };
}

/** Warns that the code was too long and was cut, since it may not run any more. */
const warnOfCut = (code: string): string =>
  code.length > LONGEST_CODE
    ? ` El código pasaba de ${LONGEST_CODE.toLocaleString("es-CO")} caracteres y se cortó: revísalo, porque puede no funcionar.`
    : "";
