import type { StoreRecord } from "../../core/rules/accountRecords";
import { hasSameContent } from "../../core/rules/fingerprint";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../store-design/builderDocument";
import { findPremiumSection, getPremiumBuilderPage } from "../../store-design/documentPages";
import { changePremiumBuilder } from "../../store-design/editing/documentChanges";
import { getPremiumPageRoute } from "../../store-design/editing/navigation";
import { syncPremiumConfigFromBuilder } from "../../store-design/editing/publication";
import { normalizePremiumStoreConfig, type PremiumStoreConfig } from "../../store-design/storeConfig";
import type { PremiumExperienceMode } from "./builderPreferences";
import type { PremiumBuilderPanelId } from "./builderTables";
import {
  createPremiumRestorePoint,
  normalizePremiumRestorePoints,
  type PremiumRestorePoint,
} from "./drafts/restorePoints";
import type { Patch } from "./editingOperations";
import { type CodeComposer, closedComposer } from "./panels/customCodeDraft";

/**
 * All that the designer knows while it is open: a record that each change replaces. Nothing here knows the screen. Whoever
 * changes the draft is given the one that holds at that moment, however long ago the tap was drawn.
 */
export interface EditingSession {
  /** What a design lacks is read from it. */
  store: StoreRecord;
  draft: PremiumStoreConfig;
  /** As the settings have it. */
  savedDraft: PremiumStoreConfig;
  /** Earlier drafts, the latest one last. */
  undoable: readonly PremiumStoreConfig[];
  /** Drafts that were undone, the next one first. */
  redoable: readonly PremiumStoreConfig[];
  /** Moments that the owner can go back to, also in the days after. The newest comes first. */
  restorePoints: readonly PremiumRestorePoint[];
  panel: PremiumBuilderPanelId;
  /** A section, "seo" for the search texts of the page at hand, or empty. An undo may have taken the section away. */
  selectedId: string;
  /** What the person has to know of their last action. It stays until they change something. */
  notice: string;
  experienceMode: PremiumExperienceMode;
  isTrayCollapsed: boolean;
  /** The page as its visitors go through it. Undefined while it is designed. */
  preview?: Preview;
  /** The section whose picture is framed. */
  framedSectionId: string;
  code: CodeComposer;
  isReviewOpen: boolean;
  isAssistantOpen: boolean;
}

/** Of the draft, or of the draft as a template would make it. */
export interface Preview {
  templateId: string;
  pageId: string;
}

interface Opening extends Partial<Pick<EditingSession, "experienceMode" | "isTrayCollapsed">> {
  store: StoreRecord;
  config: unknown;
  /** Those that the device has kept. */
  restorePoints?: readonly PremiumRestorePoint[];
}

export function openEditingSession({ store, config, restorePoints = [], ...preferences }: Opening): EditingSession {
  const draft = normalizePremiumStoreConfig(config, store);
  const start = createPremiumRestorePoint(draft, store, { label: "Estado inicial", source: "inicial" });
  return {
    store,
    draft,
    savedDraft: draft,
    restorePoints: normalizePremiumRestorePoints([start, ...restorePoints], store),
    undoable: [],
    redoable: [],
    panel: "design",
    selectedId: "hero",
    notice: "",
    experienceMode: "simple",
    isTrayCollapsed: false,
    framedSectionId: "",
    code: closedComposer,
    isReviewOpen: false,
    isAssistantOpen: false,
    ...preferences,
  };
}

/** Each step is a whole configuration. */
const MAX_STEPS = 30;

/** The pages of the draft. A store that has never designed any gets its first ones. */
export const getSessionBuilder = ({ draft, store }: Pick<EditingSession, "draft" | "store">): PremiumBuilder =>
  readBuilder(draft, store);

const seeded = new WeakMap<PremiumStoreConfig, PremiumBuilder>();

function readBuilder(draft: PremiumStoreConfig, store: StoreRecord): PremiumBuilder {
  if (draft.builder) return normalizePremiumBuilder(draft.builder, draft, store);
  const builder = seeded.get(draft) ?? normalizePremiumBuilder(undefined, draft, store);
  seeded.set(draft, builder);
  return builder;
}

type ChangeDraft = (draft: PremiumStoreConfig) => PremiumStoreConfig;
export type ChangeBuilder = (builder: PremiumBuilder) => PremiumBuilder;

export function commitDraft(session: EditingSession, change: ChangeDraft): EditingSession {
  const draft = normalizePremiumStoreConfig(change(session.draft), session.store);
  return hasSameContent(draft, session.draft) ? session : replaceDraft(session, draft);
}

/**
 * One step for whoever undoes it. What was refused is none: somebody who tried to move the first section up would press
 * "Deshacer" and see nothing happen.
 */
export function commitBuilder(session: EditingSession, change: ChangeBuilder): EditingSession {
  const builder = getSessionBuilder(session);
  const changed = change(builder);
  if (changed === builder || isSameDocument(changed, builder)) return session;
  const read = normalizePremiumBuilder(changed, session.draft, session.store);
  return replaceDraft(session, syncPremiumConfigFromBuilder(session.draft, read));
}

/**
 * Which page is open, and on which screen, is no part of the design: nobody has to take it back, and whoever has undone some
 * steps can look at the other pages before doing them again.
 */
export function lookAt(session: EditingSession, choose: ChangeBuilder): EditingSession {
  const builder = getSessionBuilder(session);
  const chosen = choose(builder);
  if (chosen === builder || hasSameContent(chosen, builder)) return session;
  const draft = { ...session.draft, builder: normalizePremiumBuilder(chosen, session.draft, session.store) };
  return { ...session, draft, savedDraft: isDraftChanged(session) ? session.savedDraft : draft };
}

type View = Pick<PremiumBuilder, "activePageId" | "deviceMode">;

/** What the person looks at, in a draft that they go back or forward to. */
function setView(draft: PremiumStoreConfig, store: StoreRecord, view: Partial<View>): PremiumStoreConfig {
  const { builder } = draft;
  if (!builder) return draft;
  const { activePageId = builder.activePageId, deviceMode = builder.deviceMode } = view;
  const isSeen = activePageId === builder.activePageId && deviceMode === builder.deviceMode;
  if (isSeen) return draft;
  return { ...draft, builder: normalizePremiumBuilder({ ...builder, activePageId, deviceMode }, draft, store) };
}

/** Where a step was taken, which is to be seen when it is done again: not the page that it made. */
function findPageOfStep({ pages, activePageId }: PremiumBuilder, before: PremiumBuilder): string {
  const has = (list: PremiumBuilder["pages"], wanted: string) => list.some(({ id }) => id === wanted);
  return has(before.pages, activePageId) && has(pages, before.activePageId) ? before.activePageId : activePageId;
}

/** A new cover is the brand's picture already, by the pages that it was put on. */
export const commitBrand = (session: EditingSession, patch: Patch<PremiumStoreConfig["brand"]>): EditingSession =>
  commitDraft(session, (draft) => ({ ...draft, brand: { ...draft.brand, ...patch } }) as PremiumStoreConfig);

/** When it was last changed is no part of what somebody designs. */
function isSameDocument(one: PremiumBuilder, two: PremiumBuilder): boolean {
  return hasSameContent({ ...one, publish: null }, { ...two, publish: null });
}

function replaceDraft(session: EditingSession, draft: PremiumStoreConfig): EditingSession {
  const undoable = [...session.undoable, session.draft].slice(-MAX_STEPS);
  return { ...session, draft, undoable, redoable: [], notice: "" };
}

/** All that was done since then is one step. After an undo there is nothing to join. */
export function joinSteps(session: EditingSession, since: EditingSession): EditingSession {
  if (session.draft === since.draft || session.redoable.length > 0) return session;
  return { ...session, undoable: [...since.undoable, since.draft].slice(-MAX_STEPS) };
}

export function undoStep(session: EditingSession): EditingSession {
  const before = session.undoable.at(-1);
  if (!before) return session;
  const [builder, earlier] = [getSessionBuilder(session), readBuilder(before, session.store)];
  const undone = setView(session.draft, session.store, { activePageId: findPageOfStep(builder, earlier) });
  return {
    ...session,
    draft: setView(before, session.store, { deviceMode: builder.deviceMode }),
    undoable: session.undoable.slice(0, -1),
    redoable: [undone, ...session.redoable].slice(0, MAX_STEPS),
    notice: "",
  };
}

export function redoStep(session: EditingSession): EditingSession {
  const [next, ...redoable] = session.redoable;
  if (!next) return session;
  const draft = setView(next, session.store, { deviceMode: getSessionBuilder(session).deviceMode });
  const undoable = [...session.undoable, session.draft].slice(-MAX_STEPS);
  return { ...session, draft, undoable, redoable, notice: "" };
}

/** Whether "Guardar" has something to take back to the settings. */
export const isDraftChanged = rememberPerRecord(
  ({ draft, savedDraft }: EditingSession) =>
    draft !== savedDraft && !hasSameContent(omitView(draft), omitView(savedDraft)),
);

const omitView = ({ builder, ...draft }: PremiumStoreConfig) => ({
  ...draft,
  builder: builder && { ...builder, activePageId: "", deviceMode: "" },
});

/** Only "Publicar" publishes. What was public earlier is a draft, once an undo or a restore point has led back to it. */
export function getDraftToSave(session: EditingSession): PremiumStoreConfig {
  const { draft } = session;
  if (draft.builder?.publish.status !== "published" || !isDraftChanged(session)) return draft;
  return { ...draft, builder: changePremiumBuilder(draft.builder, {}) };
}

/**
 * Whoever presses a section gets its fields, which the simple mode lacks. A press beside all of them selects none, and is no
 * reason to leave that mode.
 */
export const selectOnCanvas = (session: EditingSession, selectedId: string): EditingSession => ({
  ...session,
  selectedId,
  panel: "design",
  experienceMode: selectedId ? "pro" : session.experienceMode,
  preview: undefined,
});

export function togglePreview(session: EditingSession): EditingSession {
  if (session.preview)
    return { ...session, preview: undefined, ...(!session.preview.templateId && { selectedId: "" }) };
  return previewPage(session, getSessionBuilder(session).activePageId);
}

export function previewPage(session: EditingSession, pageId: string): EditingSession {
  const page = getPremiumBuilderPage(getSessionBuilder(session), pageId);
  return { ...session, selectedId: "", preview: { templateId: "", pageId: page.id } };
}

/** A picture has to be there before it can be framed. */
export function openImageFraming(session: EditingSession, sectionId: string): EditingSession {
  const section = findPremiumSection(getSessionBuilder(session), sectionId);
  const hasPicture = section && "imageUrl" in section.settings && section.settings.imageUrl !== "";
  if (hasPicture) return { ...selectOnCanvas(session, sectionId), panel: session.panel, framedSectionId: sectionId };
  const notice = "Sube o pega una imagen antes de abrir el editor de recorte.";
  return { ...session, selectedId: sectionId, panel: "design", notice };
}

/** A preview of the draft goes along with whoever chooses another page. */
export function showPage(session: EditingSession): EditingSession {
  const { activePageId } = getSessionBuilder(session);
  const preview = session.preview && { ...session.preview, pageId: activePageId };
  return { ...session, selectedId: "", preview };
}

export function followPreviewLink(
  session: EditingSession,
  { ok, pageId, sectionId }: { ok: boolean; pageId: string; sectionId: string },
): EditingSession {
  if (!ok || !session.preview) return session;
  const isTemplate = session.preview.templateId !== "";
  return {
    ...session,
    preview: { ...session.preview, pageId },
    selectedId: isTemplate ? session.selectedId : sectionId,
  };
}

/** A template is tried on among the templates alone. */
export function chooseTool(session: EditingSession, panel: EditingSession["panel"]): EditingSession {
  const leavesTemplate = session.preview?.templateId && panel !== "templates";
  return { ...session, panel, preview: leavesTemplate ? undefined : session.preview };
}

/** One line below the title. What somebody looks at comes before what they did. */
export function describeStatus(session: EditingSession): string {
  const { preview, notice } = session;
  if (preview?.templateId) return "Vista previa de plantilla. Tu borrador sigue intacto.";
  if (preview) return `Vista privada: ${getPremiumPageRoute(getSessionBuilder(session), preview.pageId).path}`;
  return notice || (isDraftChanged(session) ? "Cambios sin guardar" : "Guardado en borrador local");
}
