import type { PremiumBuilder } from "../../../store-design/builderDocument";
import { completePremiumHref, isPremiumHrefLost } from "../../../store-design/navigation";
import { sanitizePremiumPublicHref } from "../../../store-design/publicBuilder";
import { StoreLink } from "../sections/StoreLink";
import { StoreSection } from "../sections/StoreSection";
import type { SectionProps } from "../storefrontProps";

const SIDES = { left: "justify-start", center: "justify-center", right: "justify-end" };
const SIZES = { small: "min-h-11! px-4! text-body!", medium: "", large: "min-h-14! px-8! text-title!" };

export const ButtonSection = (props: SectionProps<"button">) => <CallToAction {...props} kind="button" />;
export const LinkSection = (props: SectionProps<"link">) => <CallToAction {...props} kind="link" />;

type CallToActionProps = (SectionProps<"button"> | SectionProps<"link">) & { kind: "button" | "link" };

/** A button or a link. Without a valid address, only its text is shown. */
function CallToAction({ kind, settings, store: { config, basePath } }: CallToActionProps) {
  if (!settings?.label) return null;
  const { label, newTab, alignment, variant, size } = settings;
  const href = findAddress(sanitizePremiumPublicHref(settings.href), config.builder, basePath);
  const isText = variant === "text";
  return (
    <StoreSection isElement data-premium-builder-public-element={kind}>
      <div className={`flex ${SIDES[alignment]}`}>
        <StoreLink
          isMain={variant === "primary"}
          href={href || undefined}
          isElsewhere={newTab && href !== ""}
          className={`${SIZES[size]} ${isText ? TEXT_LINK : ""} ${href ? "" : "opacity-50"}`}
        >
          {label}
        </StoreLink>
      </div>
    </StoreSection>
  );
}

/**
 * Returns the address to open, or an empty text when its page is gone. Without a document, as on the designer's canvas,
 * it is returned unchanged, since links lead nowhere there.
 */
function findAddress(written: string, document: PremiumBuilder | null, basePath: string): string {
  if (!document) return written;
  return isPremiumHrefLost(document, written) ? "" : completePremiumHref(document, written, basePath);
}

const TEXT_LINK = "border-none! bg-transparent! px-0! text-(--section-mark)! underline underline-offset-4 shadow-none!";
