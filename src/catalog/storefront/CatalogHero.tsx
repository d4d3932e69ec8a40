/*
 * Introduces a store below its bar in one of three forms, and offers what a buyer can do there.
 * PublicCatalogHero first turns its props into a HeroActions object, in which an undefined
 * callback or an empty address means that the action isn't offered. The editorial and list forms
 * draw these actions as a row of text links. The classic form puts the chat inside its bar,
 * through HeroBar, and the other actions into a column of buttons.
 */
import { Package } from "lucide-react";
import { memo } from "react";
import { hasRichTextContent } from "../../core/rules/richText/sanitizeRichText";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { WhatsAppLogoIcon } from "../../ui/feedback/WhatsAppLogoIcon";
import { StoreLogoView } from "../../ui/images/StoreLogoView";
import { storefrontAccentButtonStyle } from "./merchandising/accentButtonStyle";
import { SocialLinks } from "./SocialLinks";
import type { CatalogHeroProps } from "./storefrontProps";
import { readStoreIdentity } from "./storeIdentity";

/** Introduces the store, and shows how to contact it. */
export const PublicCatalogHero = memo(function PublicCatalogHero(props: CatalogHeroProps) {
  const { catalog, aboutPhotos = [], socialLinks = [], hideAbout, onOpenAbout, onOpenOrderTracking } = props;
  // Photos alone are enough to offer the about window, even where the description has no content.
  const hasAbout = hasRichTextContent(catalog.about.description) || aboutPhotos.length > 0;
  // Settles here every reason to hide an action, so that TextActions and ActionsColumn test a
  // single value. With `hideAbout` true, `openAbout` is undefined even for a store that has texts
  // and photos.
  const actions: HeroActions = {
    openAbout: hideAbout || !hasAbout ? undefined : onOpenAbout,
    openOrderTracking: onOpenOrderTracking,
    contactUrl: props.hideContactAction ? "" : props.contactUrl,
    socialLinks,
  };
  // The chat doesn't count. The classic form shows it in its bar whether or not there are actions,
  // and in the list form a chat alone draws no row.
  const hasActions = Boolean(actions.openAbout || onOpenOrderTracking) || socialLinks.length > 0;
  // Chosen before `hasActions` is tested, because this form has texts to show even without
  // actions.
  if (props.variant === "editorial") return <EditorialHero {...props} actions={actions} />;
  // Undefined instead of an object without actions makes ClassicHero drop its second column, which
  // would otherwise stay empty.
  if (props.variant !== "list") return <ClassicHero {...props} actions={hasActions ? actions : undefined} />;
  // The list form consists of the actions alone, as the list header already shows the name and the
  // slogan.
  if (!hasActions) return null;
  return (
    <div data-public-catalog-list-actions>
      <TextActions {...actions} className="justify-center" />
    </div>
  );
});

/**
 * What is left for the buyer to do once the hiding rules are applied. An undefined callback or an
 * empty `contactUrl` leaves that action out, and `socialLinks` may be empty but not undefined.
 */
interface HeroActions extends Pick<CatalogHeroProps, "contactUrl"> {
  openAbout?: () => void;
  openOrderTracking?: () => void;
  socialLinks: NonNullable<CatalogHeroProps["socialLinks"]>;
}

const DEFAULT_EYEBROW = "Catalogo";
const DEFAULT_INTRODUCTION = "Explora productos, arma tu pedido y habla directo por WhatsApp.";

/** The number of letters from which a name is written smaller, because it would take half a phone's screen. */
const LONG_NAME = 20;

const TEXT_ACTION =
  "inline-flex min-h-11 items-center gap-1.5 px-1.5 font-medium sm:px-2 underline-offset-4 hover:underline";

function TextActions({
  openAbout,
  openOrderTracking,
  contactUrl,
  socialLinks,
  className,
}: HeroActions & { className: string }) {
  // The span around the social links hides itself when they render nothing, so that it adds no gap
  // to the row.
  return (
    <div className={`flex flex-wrap items-center sm:gap-x-2 ${className}`}>
      {openAbout && (
        <button type="button" onClick={openAbout} className={TEXT_ACTION}>
          ¿Quiénes somos?
        </button>
      )}
      {openOrderTracking && (
        <button type="button" onClick={openOrderTracking} className={TEXT_ACTION}>
          <Package size={17} strokeWidth={1.8} aria-hidden />
          Consulta tu pedido
        </button>
      )}
      {contactUrl && (
        <a href={contactUrl} target="_blank" rel="noopener noreferrer" className={TEXT_ACTION}>
          <WhatsAppLogoIcon size={20} />
          WhatsApp
        </a>
      )}
      <span className="flex empty:hidden">
        <SocialLinks links={socialLinks} />
      </span>
    </div>
  );
}

interface VariantProps extends CatalogHeroProps {
  actions: HeroActions;
}

/**
 * The defaults apply to undefined alone: a missing `descriptionFallback` shows the general
 * introduction, and an empty one removes the paragraph. The general text speaks of orders and
 * WhatsApp, so a caller whose store lacks either passes its own.
 */
function EditorialHero({
  eyebrow = DEFAULT_EYEBROW,
  descriptionFallback = DEFAULT_INTRODUCTION,
  actions,
}: VariantProps) {
  return (
    <section className="flex flex-wrap items-center justify-between gap-x-6 gap-y-1">
      <div className="min-w-0">
        <p className="text-caption text-muted uppercase tracking-widest">{eyebrow}</p>
        {descriptionFallback && <p>{descriptionFallback}</p>}
      </div>
      <TextActions {...actions} className="-mx-1.5 sm:-mx-2" />
    </section>
  );
}

/**
 * `actions` also decides the layout. With it, large screens get a second column at least 20rem
 * wide; without it, the bar has the whole width.
 */
function ClassicHero(props: Omit<CatalogHeroProps, "variant"> & { actions?: HeroActions }) {
  const { catalog, restaurantMode = false, actions } = props;
  // From `lg` up the logo stands beside the bar, and HeroBar hides its own small one at the same
  // width. A restaurant keeps the logo inside the bar at every width instead. The two conditions
  // must change together, or the logo appears twice or not at all.
  const { logo } = readStoreIdentity(catalog);
  return (
    <section className={`grid gap-3 ${actions ? "lg:grid-cols-[1.65fr_minmax(20rem,0.85fr)]" : ""}`}>
      <div className="flex min-w-0 gap-3">
        <HeroBar {...props} />
        {!restaurantMode && (
          <div
            data-catalog-desktop-logo="clipped"
            className="hidden w-44 shrink-0 overflow-hidden rounded-sheet border border-line lg:block"
          >
            <StoreLogoView store={logo} className={`size-full ${logo.customLogo ? "object-cover!" : "p-10"}`} />
          </div>
        )}
      </div>
      {actions && <ActionsColumn {...actions} />}
    </section>
  );
}

/**
 * Reads `contactUrl` and `hideContactAction` from the props and not from the actions, so the chat
 * stays even when ClassicHero gets no actions.
 */
function HeroBar(props: CatalogHeroProps) {
  const { catalog, contactUrl, restaurantMode = false, hideContactAction = false } = props;
  const { eyebrow = DEFAULT_EYEBROW, descriptionFallback = DEFAULT_INTRODUCTION } = props;
  const { name, logo } = readStoreIdentity(catalog);
  const logoSize = restaurantMode ? "size-24 sm:size-32" : "size-16 sm:size-20";
  // Below `sm` a name of 20 characters keeps the large letters and one of 21 gets the smaller
  // ones. From `sm` up both have the same size.
  return (
    <div
      data-catalog-hero-bar
      style={storefrontAccentButtonStyle}
      className="flex min-w-0 flex-1 items-center justify-between gap-4 rounded-sheet p-5 sm:p-7"
    >
      <div className="flex min-w-0 flex-col gap-1">
        <p className="text-caption uppercase tracking-[0.2em]">{eyebrow}</p>
        <h1 className={`font-bold sm:text-amount ${name.length > LONG_NAME ? "text-title" : "text-amount"}`}>{name}</h1>
        {descriptionFallback && <p className="max-w-prose">{descriptionFallback}</p>}
      </div>
      <div className="flex shrink-0 flex-col items-center gap-3">
        <div className={`flex flex-col items-center gap-1 ${restaurantMode ? "" : "lg:hidden"}`}>
          <StoreLogoView store={logo} className={`rounded-control ${logoSize}`} />
          {!logo.customLogo && <span className="text-caption">Quorvi</span>}
        </div>
        {contactUrl && !hideContactAction && (
          <a
            href={contactUrl}
            target="_blank"
            rel="noopener noreferrer"
            title="WhatsApp"
            aria-label="Contactar por WhatsApp"
            className="rounded-full"
          >
            <WhatsAppLogoIcon size={48} />
          </a>
        )}
      </div>
    </div>
  );
}

/**
 * Takes no `contactUrl`, because HeroBar beside it already shows the chat.
 */
function ActionsColumn({ openAbout, openOrderTracking, socialLinks }: HeroActions) {
  return (
    // The buttons stand beside each other where there is room, so that the products come soon on a phone.
    <div className="flex flex-wrap items-center justify-center gap-2 lg:flex-col lg:flex-nowrap lg:items-stretch">
      {openAbout && (
        <QuorviSecondaryButton onClick={openAbout} className="flex-1 basis-48 px-3! lg:flex-none">
          ¿Quiénes somos? ¡Descúbrelo aquí!
        </QuorviSecondaryButton>
      )}
      {openOrderTracking && (
        <QuorviSecondaryButton
          icon={Package}
          onClick={openOrderTracking}
          className="flex-1 basis-48 px-3! lg:flex-none"
        >
          Consulta el estado de tu pedido
        </QuorviSecondaryButton>
      )}
      <div className="flex flex-wrap justify-center gap-2 empty:hidden">
        <SocialLinks links={socialLinks} style={storefrontAccentButtonStyle} />
      </div>
    </div>
  );
}
