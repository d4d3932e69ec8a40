/*
 * Shows the links of the store's header menu as rows in which they can be renamed, redirected,
 * moved up or removed, with a button for adding one. It holds no state: the links come from the
 * builder, and an edit sends a complete new list to the parent. A row knows just its own link and
 * reports the changed fields, which are merged into the link with the same id. The page being
 * edited decides which sections a link can be pointed to.
 */
import { ArrowUp, Link, Plus, Trash2 } from "lucide-react";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import { MAX_HEADER_LINKS, type PremiumNavigationLink } from "../../../store-design/builderNavigation";
import type { PremiumBuilderPage } from "../../../store-design/builderPage";
import { getPremiumSectionLabel } from "../../../store-design/builderSection";
import { findPremiumSection, listPremiumPageSections } from "../../../store-design/documentPages";
import { resolvePremiumNavigationLink } from "../../../store-design/editing/navigation";
import { PremiumTextInput } from "../controls/fields";
import { PanelButton } from "../controls/PanelButton";
import { PanelCard } from "../controls/panelParts";
import { SmallIconButton } from "../controls/SmallIconButton";
import { BareSelect, choicesOf } from "../inspector/InspectorParts";
import { nextPremiumItemId } from "../inspector/itemIds";

/**
 * Looser than a stored link, since what is sent may lack fields: a new link has no "target" yet.
 * The id is required because changes and removals find their link by it.
 */
type MenuLink = Partial<PremiumNavigationLink> & { id: string };

export interface HeaderMenuEditorProps {
  builder: PremiumBuilder;
  activePage: PremiumBuilderPage;
  /** Replaces the whole menu. */
  onNavigationPatch: (patch: { headerLinks: readonly MenuLink[] }) => void;
}

/**
 * Moving up takes the link out and puts it back one place earlier: for the third of a, b and c,
 * that gives a, c, b. Keying the rows by id lets a row keep its input through such a move. A row
 * without a handler for moving or removing shows that button disabled.
 */
export function HeaderMenuEditor({ builder, activePage, onNavigationPatch }: HeaderMenuEditorProps) {
  const { headerLinks } = builder.navigation;
  const change = (id: string, patch: Partial<PremiumNavigationLink>) =>
    onNavigationPatch({ headerLinks: headerLinks.map((link) => (link.id === id ? { ...link, ...patch } : link)) });
  // Appends at the end. The button that calls this is disabled once the menu has MAX_HEADER_LINKS
  // links.
  const add = () => onNavigationPatch({ headerLinks: [...headerLinks, describeNewLink(headerLinks)] });
  return (
    <PanelCard
      data-premium-builder-inspector-focus="menu"
      title="Menu superior"
      aside={
        <PanelButton icon={Plus} disabled={headerLinks.length >= MAX_HEADER_LINKS} onClick={add}>
          Link
        </PanelButton>
      }
    >
      {headerLinks.map((link, place) => (
        <MenuLinkRow
          key={link.id}
          builder={builder}
          activePage={activePage}
          link={link}
          onChange={(patch) => change(link.id, patch)}
          onMoveUp={
            place > 0
              ? () => onNavigationPatch({ headerLinks: headerLinks.toSpliced(place, 1).toSpliced(place - 1, 0, link) })
              : undefined
          }
          onRemove={
            // The last link can't be removed, since a store always has a menu.
            headerLinks.length > 1
              ? () => onNavigationPatch({ headerLinks: headerLinks.filter(({ id }) => id !== link.id) })
              : undefined
          }
        />
      ))}
    </PanelCard>
  );
}

/**
 * Starts as a link to the page with the id "home", so the section id stays empty. The present
 * links are passed along for choosing the new id.
 */
const describeNewLink = (links: readonly PremiumNavigationLink[]): MenuLink => ({
  id: nextPremiumItemId(links, "nav"),
  label: "Nuevo enlace",
  kind: "page",
  targetPageId: "home",
  targetSectionId: "",
});

interface MenuLinkRowProps {
  builder: PremiumBuilder;
  activePage: PremiumBuilderPage;
  link: PremiumNavigationLink;
  /**
   * Takes the changed fields alone; the editor adds the rest of the link.
   */
  onChange: (patch: Partial<PremiumNavigationLink>) => void;
  /** Missing for the first link. */
  onMoveUp?: () => void;
  /**
   * Missing when this is the only link left.
   */
  onRemove?: () => void;
}

function MenuLinkRow({ builder, activePage, link, onChange, onMoveUp, onRemove }: MenuLinkRowProps) {
  const { label, kind, targetPageId, targetSectionId } = link;
  // Decides which of the two target ids the second select shows and changes. Switching the kind
  // sends nothing but the kind, so both ids are still there when the owner switches back.
  const isSection = kind === "section";
  // Empties the section id, since a section chosen earlier may not be on the new page.
  const choosePage = (pageId: string) => onChange({ targetPageId: pageId, targetSectionId: "", target: pageId });
  const chooseSection = (sectionId: string) => {
    // The list offers the active page's sections and at most one from another page, the present
    // target. Choosing a section of the active page moves the link to that page; choosing the
    // other one again keeps its page.
    const pageId = activePage.sectionIds.includes(sectionId) ? activePage.id : targetPageId;
    onChange({ targetPageId: pageId, targetSectionId: sectionId, target: sectionId });
  };
  return (
    <div className="flex flex-col gap-2 border-line border-t pt-3 first-of-type:border-t-0 first-of-type:pt-0">
      <div className="flex items-center gap-2">
        <Link size={16} aria-hidden className="shrink-0 text-muted" />
        <PremiumTextInput
          aria-label="Texto del enlace"
          value={label}
          maxLength={40}
          onChange={({ target }) => onChange({ label: target.value })}
        />
        <SmallIconButton icon={ArrowUp} name={`Subir ${label} en el menú`} disabled={!onMoveUp} onClick={onMoveUp} />
        <SmallIconButton icon={Trash2} name={`Quitar ${label} del menú`} disabled={!onRemove} onClick={onRemove} />
      </div>
      <div className="grid grid-cols-2 gap-2">
        <BareSelect
          label={`Adónde lleva ${label}`}
          value={kind}
          options={KINDS}
          onChange={(next) => onChange({ kind: next === "section" ? "section" : "page" })}
        />
        <BareSelect
          label={`Destino de ${label}`}
          value={isSection ? targetSectionId : targetPageId}
          options={isSection ? listSectionTargets(builder, activePage, link) : builder.pages.map(describePage)}
          onChange={isSection ? chooseSection : choosePage}
        />
      </div>
      {!resolvePremiumNavigationLink(builder, link).ok && (
        <p className="text-caption text-warn">
          Este enlace no sale en la tienda: elige un destino que los compradores puedan ver.
        </p>
      )}
    </div>
  );
}

const KINDS = choicesOf({ page: "Pagina", section: "Seccion" });

/**
 * Falls back to a general word, as a page without a title would give an option without text.
 */
const describePage = ({ id, title }: PremiumBuilderPage) => ({ value: id, label: title || "Pagina" });

/** Lists the sections of the active page. A link to another page keeps showing where it leads. */
function listSectionTargets(
  builder: PremiumBuilder,
  activePage: PremiumBuilderPage,
  { targetPageId, targetSectionId }: PremiumNavigationLink,
) {
  const targets = listPremiumPageSections(builder, activePage.id).map((section) => ({
    value: section.id,
    label: getPremiumSectionLabel(section),
  }));
  const page = builder.pages.find(({ id }) => id === targetPageId);
  const section = findPremiumSection(builder, targetSectionId);
  // The extra option is left out when the target page is gone or no longer has the section, when
  // the section itself can't be found, and when the active page already lists it, which would show
  // it twice.
  if (!page?.sectionIds.includes(targetSectionId) || !section || activePage.sectionIds.includes(section.id)) {
    return targets;
  }
  // Without this entry the select would have a value that none of its options has. The page title
  // in brackets tells it apart from the active page's own sections.
  return [{ value: section.id, label: `${getPremiumSectionLabel(section)} (${page.title})` }, ...targets];
}
