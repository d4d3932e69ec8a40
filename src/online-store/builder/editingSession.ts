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
import { isSameDraft } from "./drafts/sameDesign";
import type { Patch } from "./editingOperations";
import { type CodeComposer, closedComposer } from "./panels/customCodeDraft";

/**
 * Everything that the designer knows while it is open. Each change replaces the whole record. The functions below know
 * nothing of the screen, and are always given the current session, however long ago the pressed button was drawn.
 */
export interface EditingSession {
  /** The store. The checks read from it what the design still lacks. */
  store: StoreRecord;
  draft: PremiumStoreConfig;
  /** The draft as the settings have it. */
  savedDraft: PremiumStoreConfig;
  /** Earlier drafts, the latest one last. */
  undoable: readonly PremiumStoreConfig[];
  /** Drafts that were undone. The next one to restore comes first. */
  redoable: readonly PremiumStoreConfig[];
  /** Earlier designs that the owner can return to, even days later. The newest comes first. */
  restorePoints: readonly PremiumRestorePoint[];
  panel: PremiumBuilderPanelId;
  /**
   * The id of a section, "seo" for the search texts of the active page, "menu" for the store's menu, or empty. The
   * section may be gone after an undo.
   */
  selectedId: string;
  /** What the person has to know about their last action. It stays until they change something. */
  notice: string;
  experienceMode: PremiumExperienceMode;
  isTrayCollapsed: boolean;
  /** Set while the owner looks at the pages as a visitor does. Undefined while they design. */
  preview?: Preview;
  /** The id of the section whose picture is being framed. */
  framedSectionId: string;
  code: CodeComposer;
  isReviewOpen: boolean;
  isAssistantOpen: boolean;
}

/** A preview of the draft, or of what a template would make of it. */
export interface Preview {
  templateId: string;
  pageId: string;
}

interface Opening extends Partial<Pick<EditingSession, "experienceMode" | "isTrayCollapsed">> {
  store: StoreRecord;
  config: unknown;
  /** The restore points that the device has stored. */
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

/** Limited, since each step is a whole configuration. */
const MAX_STEPS = 30;

/** Returns the pages of the draft. A store that has never designed any gets its first ones. */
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
 * Changes the design as one step to undo. A refused change makes no step: otherwise somebody who tried to move the
 * first section up would press "Deshacer" and see nothing happen.
 */
export function commitBuilder(session: EditingSession, change: ChangeBuilder): EditingSession {
  const builder = getSessionBuilder(session);
  const changed = change(builder);
  if (changed === builder || isSameDocument(changed, builder)) return session;
  const read = normalizePremiumBuilder(changed, session.draft, session.store);
  return replaceDraft(session, syncPremiumConfigFromBuilder(session.draft, read));
}

/**
 * Opens another page or kind of screen. This isn't part of the design and can't be undone, so somebody who has undone
 * some steps can look at other pages before redoing them.
 */
export function lookAt(session: EditingSession, choose: ChangeBuilder): EditingSession {
  const builder = getSessionBuilder(session);
  const chosen = choose(builder);
  if (chosen === builder || hasSameContent(chosen, builder)) return session;
  const draft = { ...session.draft, builder: normalizePremiumBuilder(chosen, session.draft, session.store) };
  return { ...session, draft, savedDraft: isDraftChanged(session) ? session.savedDraft : draft };
}

type View = Pick<PremiumBuilder, "activePageId" | "deviceMode">;

/** Sets the open page and screen in a draft that somebody goes back or forward to. */
function setView(draft: PremiumStoreConfig, store: StoreRecord, view: Partial<View>): PremiumStoreConfig {
  const { builder } = draft;
  if (!builder) return draft;
  const { activePageId = builder.activePageId, deviceMode = builder.deviceMode } = view;
  const isSeen = activePageId === builder.activePageId && deviceMode === builder.deviceMode;
  if (isSeen) return draft;
  return { ...draft, builder: normalizePremiumBuilder({ ...builder, activePageId, deviceMode }, draft, store) };
}

/**
 * Returns the page on which a step was made, so that it is in sight when the step is redone. This isn't the page that
 * the step itself created.
 */
function findPageOfStep({ pages, activePageId }: PremiumBuilder, before: PremiumBuilder): string {
  const has = (list: PremiumBuilder["pages"], wanted: string) => list.some(({ id }) => id === wanted);
  return has(before.pages, activePageId) && has(pages, before.activePageId) ? before.activePageId : activePageId;
}

/**
 * Changes the brand, which buyers see once the store is published again. After a new cover this makes no second step to
 * undo: putting the cover on its page has already changed the brand.
 */
export function commitBrand(session: EditingSession, patch: Patch<PremiumStoreConfig["brand"]>): EditingSession {
  const brand = { ...session.draft.brand, ...patch };
  const changed = commitDraft(session, (draft) => ({ ...draft, brand }) as PremiumStoreConfig);
  return changed === session ? session : { ...changed, draft: getDraftToSave(changed) };
}

/** Compares two documents without the time of their last change. */
function isSameDocument(one: PremiumBuilder, two: PremiumBuilder): boolean {
  return hasSameContent({ ...one, publish: null }, { ...two, publish: null });
}

function replaceDraft(session: EditingSession, changed: PremiumStoreConfig): EditingSession {
  const draft = recogniseDraft(changed, session.savedDraft, session.store);
  const undoable = [...session.undoable, session.draft].slice(-MAX_STEPS);
  return { ...session, draft, undoable, redoable: [], notice: "" };
}

/**
 * Returns the earlier draft when the changed one says the same again, as after a word that was typed and taken back.
 * The time of the last change would make it another one, which has to be saved and is no longer published.
 */
function recogniseDraft(changed: PremiumStoreConfig, before: PremiumStoreConfig, store: StoreRecord) {
  const { builder } = changed;
  if (!builder) return changed;
  const earlier = setView(before, store, builder);
  const sync = (draft: PremiumStoreConfig) => syncPremiumConfigFromBuilder(draft, builder);
  const isSame = isSameDocument(builder, readBuilder(earlier, store)) && hasSameContent(sync(changed), sync(earlier));
  return isSame ? earlier : changed;
}

/**
 * Joins everything since an earlier session into one step to undo, or into none when it was all taken back. After an
 * undo there is nothing to join.
 */
export function joinSteps(session: EditingSession, since: EditingSession): EditingSession {
  if (session.redoable.length > 0) return session;
  const draft = recogniseDraft(session.draft, since.draft, session.store);
  const { undoable, redoable } = since;
  if (isSameDraft(draft, since.draft)) return { ...session, draft, undoable, redoable };
  return { ...session, undoable: [...undoable, since.draft].slice(-MAX_STEPS) };
}

export function undoStep(session: EditingSession): EditingSession {
  const before = session.undoable.at(-1);
  if (!before) return session;
  const [builder, earlier] = [getSessionBuilder(session), readBuilder(before, session.store)];
  const undone = setView(session.draft, session.store, { activePageId: findPageOfStep(builder, earlier) });
  const draft = setView(before, session.store, { deviceMode: builder.deviceMode });
  return {
    ...session,
    draft: recogniseDraft(draft, session.savedDraft, session.store),
    undoable: session.undoable.slice(0, -1),
    redoable: [undone, ...session.redoable].slice(0, MAX_STEPS),
    notice: "",
  };
}

export function redoStep(session: EditingSession): EditingSession {
  const [next, ...redoable] = session.redoable;
  if (!next) return session;
  const redone = setView(next, session.store, { deviceMode: getSessionBuilder(session).deviceMode });
  const draft = recogniseDraft(redone, session.savedDraft, session.store);
  const undoable = [...session.undoable, session.draft].slice(-MAX_STEPS);
  return { ...session, draft, undoable, redoable, notice: "" };
}

/** Returns whether "Guardar" has changes to put back into the settings. */
export const isDraftChanged = rememberPerRecord(
  ({ draft, savedDraft }: EditingSession) => !isSameDraft(draft, savedDraft),
);

/**
 * Returns the draft for "Guardar". Only "Publicar" publishes, so a formerly public design that an undo or a restore
 * point has brought back becomes a draft.
 */
export function getDraftToSave(session: EditingSession): PremiumStoreConfig {
  const { draft } = session;
  if (draft.builder?.publish.status !== "published" || !isDraftChanged(session)) return draft;
  return { ...draft, builder: changePremiumBuilder(draft.builder, {}) };
}

/**
 * Selects the pressed section and shows its fields, which the simple mode doesn't have. A press beside all sections
 * selects none, and doesn't leave the simple mode.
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

/** Opens the framing of a picture, or tells the owner to add a picture first. */
export function openImageFraming(session: EditingSession, sectionId: string): EditingSession {
  const section = findPremiumSection(getSessionBuilder(session), sectionId);
  const hasPicture = section && "imageUrl" in section.settings && section.settings.imageUrl !== "";
  if (hasPicture) return { ...selectOnCanvas(session, sectionId), panel: session.panel, framedSectionId: sectionId };
  const notice = "Sube o pega una imagen antes de abrir el editor de recorte.";
  return { ...session, selectedId: sectionId, panel: "design", notice };
}

/** Shows the active page. An open preview follows to that page. */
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

/** Opens another tool. A template that is being tried on is only shown in the tool for templates. */
export function chooseTool(session: EditingSession, panel: EditingSession["panel"]): EditingSession {
  const leavesTemplate = session.preview?.templateId && panel !== "templates";
  return { ...session, panel, preview: leavesTemplate ? undefined : session.preview };
}

/** Returns the line below the title. What is being looked at matters more than the last action. */
export function describeStatus(session: EditingSession): string {
  const { preview, notice } = session;
  if (preview?.templateId) return "Vista previa de plantilla. Tu borrador sigue intacto.";
  if (preview) return `Vista privada: ${getPremiumPageRoute(getSessionBuilder(session), preview.pageId).path}`;
  return notice || (isDraftChanged(session) ? "Cambios sin guardar" : "Guardado en borrador local");
}
