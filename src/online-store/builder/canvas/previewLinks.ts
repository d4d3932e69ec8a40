/*
 * Turns the header links of a design into the preview's menu and finds out where a press on it
 * leads. The two functions meet in a data attribute: `listPreviewLinks` writes each link's id
 * there, and `findPressedTarget` reads it back and resolves the link again.
 */
import type { HTMLAttributes, MouseEvent } from "react";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import { resolvePremiumNavigationLink } from "../../../store-design/editing/navigation";
import type { PageLink } from "../../storefront/storefrontProps";

/** Where a press in the preview leads. */
export type PremiumPreviewTarget = ReturnType<typeof resolvePremiumNavigationLink>;

/**
 * Builds the menu of the preview, with which the owner goes from page to page. Links that lead nowhere are visible but
 * disabled.
 */
export function listPreviewLinks(builder: PremiumBuilder, pageId: string): PageLink[] {
  return builder.navigation.headerLinks.map((link) => {
    const { ok, pageId: targetId } = resolvePremiumNavigationLink(builder, link, pageId);
    const attributes = {
      "aria-disabled": !ok,
      "data-premium-builder-preview-link": link.id,
      "data-premium-builder-preview-nav-target": ok ? targetId : "invalid",
      style: ok ? undefined : { opacity: 0.4 },
    } satisfies HTMLAttributes<HTMLAnchorElement> & Record<`data-${string}`, string>;
    // The real target isn't in `href`. A link of another kind isn't marked as current, even if it
    // leads to the page being shown.
    return {
      id: link.id,
      label: link.label,
      href: "#",
      isCurrent: link.kind === "page" && targetId === pageId,
      attributes,
    };
  });
}

/**
 * Accepts a press on anything inside a link. Returns undefined for a press outside the menu, an id
 * that the design doesn't have and a link that leads nowhere.
 */
export function findPressedTarget(builder: PremiumBuilder, pageId: string, { target }: MouseEvent) {
  const pressed = (target as Element).closest<HTMLElement>("[data-premium-builder-preview-link]");
  const link = builder.navigation.headerLinks.find(({ id }) => id === pressed?.dataset.premiumBuilderPreviewLink);
  const found = link && resolvePremiumNavigationLink(builder, link, pageId);
  return found?.ok ? found : undefined;
}
