import { readHistoryState } from "./historyState";
import { pushHistoryEntry } from "./historySteps";

/**
 * The open layers of the page (modals, sheets, viewers), kept as a stack, and their mirror in the browser's history:
 *
 *   layer opens ──> entry pushed ──> back ──> entry left ──> the layers that it listed close
 *
 * A layer that is closed by its own button leaves its entry behind; whoever reaches that entry later finds no layer to
 * close and treats it as the page beneath.
 */
export interface BackLayer {
  id: string;
  label?: string;
  /** Higher closes first; among equals, the newest. */
  priority?: number;
  isOpen?: boolean;
  close?: (detail: CloseDetail) => unknown;
}

interface BackLayerEntry extends BackLayer {
  isOpen: true;
  close: (detail: CloseDetail) => unknown;
  /** Counts registrations; a layer that registers again keeps its place. */
  order: number;
}

interface CloseDetail {
  source: string;
  layer: BackLayer;
  /** The history state that was reached; missing if no move in the history asked to close the layer. */
  targetState?: unknown;
  targetLayerIds?: string[];
}

interface BackLayerOptions {
  /** Buyers' pages drive their own history, so nothing is written there. */
  isPublicRoute?: () => boolean;
  /** When given, it is called for each change and has `syncHistory` called once the change is on the screen. */
  onChange?: () => void;
}

export type BackLayerController = ReturnType<typeof createBackLayerController>;

const REPEATED_PUSH_MS = 120;

export function createBackLayerController({ isPublicRoute = () => true, onChange }: BackLayerOptions = {}) {
  const registry = new Map<string, BackLayerEntry>();
  const closing = new Set<BackLayerEntry>();
  let registrations = 0;
  /** Raised by `reset`: whatever was planned before it no longer happens. */
  let generation = 0;
  let isSyncPlanned = false;
  let lastPush: { id: string; depth: number; at: number } | undefined;
  /** The layers that the history knows. */
  let mirroredIds: string[] = [];

  function getOpenLayers(): BackLayerEntry[] {
    const priorityOf = ({ priority = 0 }: BackLayerEntry) => priority;
    return [...registry.values()].sort((a, b) => priorityOf(b) - priorityOf(a) || b.order - a.order);
  }

  function registerLayer(layer: BackLayer): () => void {
    const id = sanitizeBackLayerId(layer.id);
    const { close, isOpen = true } = layer;
    if (!id) return () => {};
    if (!isOpen || !close) {
      unregisterLayer(id);
      return () => {};
    }
    const earlier = registry.get(id);
    const entry: BackLayerEntry = {
      ...earlier,
      ...layer,
      id,
      close,
      isOpen: true,
      order: earlier?.order ?? ++registrations,
    };
    registry.set(id, entry);
    planSync();
    return () => {
      if (registry.get(id) === entry) unregisterLayer(id);
    };
  }

  function unregisterLayer(id: string): void {
    if (registry.delete(id)) planSync();
  }

  function planSync(): void {
    onChange?.();
    if (onChange || isSyncPlanned) return;
    isSyncPlanned = true;
    const plannedIn = generation;
    queueMicrotask(() => {
      if (generation !== plannedIn) return;
      isSyncPlanned = false;
      syncHistory();
    });
  }

  /** Writes one history entry for each change of the top layer or of the depth, however many layers opened at once. */
  function syncHistory(): void {
    if (isPublicRoute()) return;
    const layers = getOpenLayers();
    const [top] = layers;
    const mirrored = layers.filter(({ id }) => mirroredIds.includes(id));
    mirroredIds = layers.map(({ id }) => id);
    if (!top) {
      lastPush = undefined;
      return;
    }
    const depth = layers.length;
    const current = readHistoryState(history.state);
    const isMirrored =
      current.quorviBackLayer === true &&
      current.quorviBackLayerId === top.id &&
      Number(current.quorviBackLayerDepth) >= depth;
    const at = Date.now();
    if (!isMirrored) {
      const wasJustPushed = lastPush?.id === top.id && lastPush.depth === depth && at - lastPush.at < REPEATED_PUSH_MS;
      if (wasJustPushed) return;
      const push = (stack: BackLayerEntry[]) => pushHistoryEntry({ ...current, ...describeStack(stack, at) });
      // A layer whose entry was left stayed open, because it asks something in a new layer. A single press must not
      // answer that too.
      const listedIds = getBackLayerStackIds(current);
      const hasStayed = mirrored.some(({ id }) => !listedIds.includes(id));
      if (hasStayed && mirrored.length < depth) push(mirrored);
      push(layers);
    }
    lastPush = { id: top.id, depth, at };
  }

  /** Asks the layer to close, a moment later and once at a time. One that refuses stays, and is asked again next time. */
  function requestClose(layer: BackLayerEntry, detail: Omit<CloseDetail, "layer">): void {
    if (closing.has(layer)) return;
    closing.add(layer);
    const requestedIn = generation;
    queueMicrotask(async () => {
      try {
        if (generation === requestedIn && registry.get(layer.id) === layer) await layer.close({ ...detail, layer });
      } catch {
        // The layer is still open, and so it shows.
      } finally {
        closing.delete(layer);
      }
    });
  }

  function closeTopLayer({ source = "back" } = {}): boolean {
    const [top] = getOpenLayers();
    if (top) requestClose(top, { source });
    return top !== undefined;
  }

  /** Closes the layers that the reached history entry doesn't list. */
  function applyHistoryState(targetState: unknown, { source = "popstate-apply" } = {}): boolean {
    const layers = getOpenLayers();
    if (!layers.length || (isPublicRoute() && readHistoryState(targetState).quorviBackLayer !== true)) return false;
    const targetLayerIds = getBackLayerStackIds(targetState);
    const unlisted = layers.filter(({ id }) => !targetLayerIds.includes(id));
    // The entry of a layer that was closed by its own button, or made way for another: the press means what is open now.
    const isOutdated = targetLayerIds.some((id) => !registry.has(id));
    const left = unlisted.length || !isOutdated ? unlisted : layers.slice(0, 1);
    if (!left.length) return false;
    for (const layer of left) requestClose(layer, { source, targetState, targetLayerIds });
    // The layer's entry is left behind. If it refuses to close it needs a new one, however soon.
    lastPush = undefined;
    return true;
  }

  function getStackSnapshot() {
    return getOpenLayers().map(({ id, label, priority = 0, order }) => ({ id, label: label || id, priority, order }));
  }

  function reset(): void {
    generation++;
    registry.clear();
    closing.clear();
    isSyncPlanned = false;
    lastPush = undefined;
    mirroredIds = [];
  }

  return Object.freeze({
    registerLayer,
    unregisterLayer,
    getOpenLayers,
    getTopLayer: () => getOpenLayers()[0],
    closeTopLayer,
    applyHistoryState,
    getStackSnapshot,
    syncHistory,
    reset,
  });
}

export function sanitizeBackLayerId(id = ""): string {
  return String(id).replace(/[^\w:-]+/g, "-");
}

/** The layers that a history entry lists, top first. */
export function getBackLayerStackIds(state: unknown): string[] {
  const { quorviBackLayer, quorviBackLayerId, quorviBackLayerStackIds } = readHistoryState(state);
  if (Array.isArray(quorviBackLayerStackIds)) return quorviBackLayerStackIds.map(sanitizeBackLayerId).filter(Boolean);
  return quorviBackLayer === true && quorviBackLayerId ? [sanitizeBackLayerId(String(quorviBackLayerId))] : [];
}

function describeStack(layers: BackLayerEntry[], at: number): object {
  const ids = layers.map(({ id }) => id);
  return {
    quorviBackLayer: true,
    quorviBackLayerId: ids[0],
    quorviBackLayerLabel: layers[0]?.label || ids[0],
    quorviBackLayerDepth: ids.length,
    quorviBackLayerStackIds: ids,
    quorviBackLayerPath: ids.toReversed().join("/"),
    quorviBackLayerAt: at,
  };
}
