import { toFields } from "../core/rules/cloudValues";
import type { PremiumBreakpoint } from "./designSystem/recipes";
import {
  choiceOf,
  colorOf,
  flagOf,
  idOf,
  linesOf,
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

/** Reads how a node of a free layout looks. Colours that aren't set are empty. */
export const normalizePremiumLayoutNodeStyle = recordOf({
  width: choiceOf(["auto", "full", "content"]),
  /** 0 for no limit. */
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
  /** The space between columns. */
  gap: pixels(160, 24),
});

/**
 * Reads the settings of a grid. The space between rows is the same as between columns, unless it has a value of its
 * own.
 */
function readGrid(stored: unknown) {
  const columns = readGridColumns(stored);
  const { rowGap, align } = toFields(stored);
  return {
    ...columns,
    rowGap: pixels(160, columns.gap)(rowGap),
    align: choiceOf(["stretch", "start", "center", "end"])(align),
  };
}

/** The readers for how a container arranges its contents. */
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
 * Reads the settings that one kind of screen has of its own. All others follow those for computers, also when these
 * change later. Older versions stored all settings for each screen, so only those that differ are kept.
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

/** The readers for the contents of each kind of element. */
const elementProps = {
  text: recordOf({
    text: linesOf(LONGEST_LAYOUT_TEXT),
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
    /** The id of the category or the product, depending on the source. */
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

/** Reads a value for each kind of screen. */
export function perBreakpoint<Value>(read: Reader<Value>): Reader<PerBreakpoint<Value>> {
  return recordOf({ desktop: read, tablet: read, mobile: read });
}
