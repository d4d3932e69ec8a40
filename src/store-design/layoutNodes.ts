import { toFields } from "../core/rules/cloudValues";
import type { PremiumBreakpoint } from "./designSystem/recipes";
import {
  choiceOf,
  colorOf,
  flagOf,
  idOf,
  linkOf,
  numberOf,
  type ReadBy,
  type Reader,
  recordOf,
  textOf,
  wholeOf,
} from "./settingReaders";

const pixels = (max: number, fallback = 0) => numberOf(0, max, fallback);
const sides = recordOf({ top: pixels(240), right: pixels(240), bottom: pixels(240), left: pixels(240) });

/** How one box of a free layout looks. A colour that isn't set is empty. */
export const normalizePremiumLayoutNodeStyle = recordOf({
  width: choiceOf(["auto", "full", "content"]),
  /** 0 sets no limit. */
  maxWidth: pixels(1_920),
  minHeight: pixels(1_600),
  padding: sides,
  margin: sides,
  backgroundColor: colorOf(""),
  color: colorOf(""),
  borderColor: colorOf(""),
  borderWidth: pixels(16),
  borderRadius: pixels(999),
  opacity: numberOf(0, 1, 1),
  overflow: choiceOf(["visible", "hidden", "auto"]),
});

export type PremiumLayoutNodeStyle = ReturnType<typeof normalizePremiumLayoutNodeStyle>;

const readFlex = recordOf({
  direction: choiceOf(["row", "column"]),
  wrap: choiceOf(["nowrap", "wrap"], "wrap"),
  justify: choiceOf(["start", "center", "end", "space-between", "space-around", "space-evenly"]),
  align: choiceOf(["stretch", "start", "center", "end", "baseline"]),
  gap: pixels(160, 24),
});

const readGridColumns = recordOf({
  columns: wholeOf(1, 12, 3),
  minColumnWidth: numberOf(120, 720, 240),
  /** Between columns. */
  gap: pixels(160, 24),
});

/** Rows stand as far apart as columns, unless they have a distance of their own. */
function readGrid(stored: unknown) {
  const columns = readGridColumns(stored);
  const { rowGap, align } = toFields(stored);
  return {
    ...columns,
    rowGap: pixels(160, columns.gap)(rowGap),
    align: choiceOf(["stretch", "start", "center", "end"])(align),
  };
}

/** How a box lays out what stands in it. */
const containerSettings = { flex: readFlex, grid: readGrid };

export type PremiumContainerMode = keyof typeof containerSettings;
export type PremiumContainerSettings<Mode extends PremiumContainerMode = PremiumContainerMode> = ReturnType<
  (typeof containerSettings)[Mode]
>;

export const readContainerMode = choiceOf(["flex", "grid"]);

export function normalizePremiumContainerSettings<Mode extends PremiumContainerMode>(
  stored: unknown,
  mode: Mode,
): PremiumContainerSettings<Mode> {
  return containerSettings[mode](stored) as PremiumContainerSettings<Mode>;
}

/**
 * What one kind of screen sets for itself. The rest follows the computer, also when that changes later. Older versions stored
 * all settings for each screen: of those, only what differs was meant for it.
 */
export function readScreenSettings<Mode extends PremiumContainerMode>(
  stored: unknown,
  settings: PremiumContainerSettings<Mode>,
  mode: Mode,
): Partial<PremiumContainerSettings<Mode>> {
  const given = toFields(stored);
  const read = Object.entries(normalizePremiumContainerSettings({ ...settings, ...given }, mode));
  const usual: Record<string, unknown> = settings;
  const isWhole = read.every(([name]) => name in given);
  const own = read.filter(([name, value]) => name in given && !(isWhole && value === usual[name]));
  return Object.fromEntries(own) as Partial<PremiumContainerSettings<Mode>>;
}

export const LONGEST_LAYOUT_TEXT = 5_000;

/** What each kind of element holds. */
const elementProps = {
  text: recordOf({
    text: textOf(LONGEST_LAYOUT_TEXT),
    as: choiceOf(["p", "span", "h1", "h2", "h3", "h4", "blockquote"]),
    align: choiceOf(["left", "center", "right"]),
  }),
  image: recordOf({
    src: linkOf(""),
    alt: textOf(300),
    objectFit: choiceOf(["cover", "contain", "fill"]),
    objectPositionX: numberOf(0, 100, 50),
    objectPositionY: numberOf(0, 100, 50),
    loading: choiceOf(["lazy", "eager"]),
  }),
  button: recordOf({
    label: textOf(160, "Boton"),
    href: linkOf("#"),
    variant: choiceOf(["primary", "secondary", "outline", "ghost"]),
    openInNewTab: flagOf(false),
  }),
  link: recordOf({
    label: textOf(300, "Enlace"),
    href: linkOf("#"),
    underline: flagOf(true),
    openInNewTab: flagOf(false),
  }),
  divider: recordOf({
    thickness: numberOf(1, 12, 1),
    color: colorOf("#e5e7eb"),
    style: choiceOf(["solid", "dashed", "dotted"]),
  }),
  spacer: recordOf({ size: pixels(320, 32) }),
  productCollection: recordOf({
    source: choiceOf(["all", "featured", "category", "manual"]),
    /** The category or the product that the source names. */
    sourceId: textOf(160),
    limit: wholeOf(1, 100, 12),
    columns: wholeOf(1, 6, 4),
    showSearch: flagOf(true),
    showFilters: flagOf(true),
    showSort: flagOf(true),
  }),
  slot: recordOf({ slotId: idOf("content"), emptyLabel: textOf(120, "Contenido") }),
};

export type PremiumLayoutElementKind = keyof typeof elementProps;
export type PremiumLayoutElementProps = ReadBy<typeof elementProps>;

export const premiumLayoutElementKinds = Object.keys(elementProps) as [
  PremiumLayoutElementKind,
  ...PremiumLayoutElementKind[],
];
export const readElementKind = choiceOf(premiumLayoutElementKinds);

export function readElementProps<Kind extends PremiumLayoutElementKind>(stored: unknown, kind: Kind) {
  return elementProps[kind](stored) as PremiumLayoutElementProps[Kind];
}

export type PerBreakpoint<Value> = Record<PremiumBreakpoint, Value>;

/** What a node changes on each kind of screen. */
export function perBreakpoint<Value>(read: Reader<Value>): Reader<PerBreakpoint<Value>> {
  return recordOf({ desktop: read, tablet: read, mobile: read });
}
