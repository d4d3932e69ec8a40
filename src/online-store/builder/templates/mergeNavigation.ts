import {
  MAX_COLUMN_LINKS,
  MAX_FOOTER_COLUMNS,
  MAX_HEADER_LINKS,
  type PremiumBuilderNavigation,
  premiumDefaultNavigation,
} from "../../../store-design/builderNavigation";
import { buildSiteKitNavigation } from "./siteKitContents";
import { type PremiumSiteKit, premiumSiteKits } from "./siteKits";
import type { PremiumStoreTemplate, TemplateColumn, TemplateLink, TemplateNavigation } from "./storeTemplate";
import { premiumStoreTemplates } from "./storeTemplates";

/**
 * Joins the menus: the kit's links come first, then the template's, then the owner's. Links of an earlier template are
 * dropped, since their sections may be gone.
 */
export function mergeTemplateNavigation(
  { template, kit }: { template: PremiumStoreTemplate; kit: PremiumSiteKit },
  current: PremiumBuilderNavigation,
): TemplateNavigation {
  const { headerLinks, footerColumns } = buildSiteKitNavigation(kit);
  const offeredLinks = [...headerLinks, ...(template.navigation?.headerLinks ?? [])];
  const offeredColumns = joinColumns(nameOnce([...footerColumns, ...(template.navigation?.footerColumns ?? [])]));
  const ownColumns = current.footerColumns.flatMap((column) => keepOwnLinks(column, offeredColumns) ?? []);
  return {
    headerLinks: mergeEntries(offeredLinks, current.headerLinks.filter(isOwn), MAX_HEADER_LINKS),
    footerColumns: mergeEntries(offeredColumns, ownColumns, MAX_FOOTER_COLUMNS),
  };
}

/** Keeps only the first name for each place in the whole footer, since buyers read its columns as one list. */
function nameOnce(columns: readonly TemplateColumn[]): TemplateColumn[] {
  const words = new Map<string, string>();
  const isFirstWord = ({ label, targetPageId, targetSectionId = "" }: TemplateLink) => {
    const place = `${targetPageId} ${targetSectionId}`;
    if (!words.has(place)) words.set(place, label);
    return words.get(place) === label;
  };
  return columns.map((column) => ({ ...column, links: column.links.filter(isFirstWord) }));
}

/** Joins columns that have the same title. */
function joinColumns(columns: readonly TemplateColumn[]): TemplateColumn[] {
  return columns.flatMap((column) => {
    const alike = columns.filter(({ title }) => title === column.title);
    if (alike[0] !== column) return [];
    const links = alike.flatMap((other) => other.links);
    return { ...column, links: mergeEntries(links, [], MAX_COLUMN_LINKS) };
  });
}

/** Keeps a column of an earlier template only if the owner has added links to it. */
function keepOwnLinks(column: TemplateColumn, offered: readonly TemplateColumn[]): TemplateColumn | undefined {
  if (isOwn(column)) return column;
  const links = column.links.filter(isOwn);
  const next = offered.find(({ id }) => id === column.id);
  return links.length > 0
    ? { ...(next ?? column), links: mergeEntries(next?.links ?? [], links, MAX_COLUMN_LINKS) }
    : undefined;
}

type Entry = TemplateLink | TemplateColumn;

const getName = (entry: Entry) => ("title" in entry ? entry.title : entry.label);

/**
 * Joins two lists without repeating an id or a name. The owner's entry replaces an offered one like it, and all of the
 * owner's entries stay even when there is too little room.
 */
function mergeEntries<Kind extends Entry>(offered: readonly Kind[], own: readonly Kind[], maxLength: number): Kind[] {
  const isLike = (entry: Kind) => (other: Kind) => other.id === entry.id || getName(other) === getName(entry);
  const different = offered.filter((entry, place) => offered.findIndex(isLike(entry)) === place);
  const merged = new Set([...different.map((entry) => own.find(isLike(entry)) ?? entry), ...own]);
  let room = maxLength - own.length;
  return [...merged].filter((entry) => own.includes(entry) || room-- > 0);
}

const toKey = (entry: Entry) => `${entry.id} ${getName(entry)}`;

const broughtEntries = new Set(
  [
    premiumDefaultNavigation,
    ...premiumSiteKits.map(buildSiteKitNavigation),
    ...premiumStoreTemplates.flatMap(({ navigation }) => navigation ?? []),
  ]
    .flatMap(({ headerLinks, footerColumns }): Entry[] => [
      ...headerLinks,
      ...footerColumns,
      ...footerColumns.flatMap(({ links }) => links),
    ])
    .map(toKey),
);

/** Returns true when the entry comes from no template, no kit and no new store. */
const isOwn = (entry: Entry) => !broughtEntries.has(toKey(entry));
