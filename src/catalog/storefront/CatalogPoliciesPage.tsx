import { ArrowLeft, MessageCircle } from "lucide-react";
import { useLayoutEffect } from "react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { RichTextView } from "../../ui/richText/RichTextView";
import type { CatalogPolicies } from "../catalogPolicies";
import { storefrontAccentButtonStyle } from "./merchandising/accentButtonStyle";

interface CatalogPoliciesPageProps {
  storeName: string;
  policies: CatalogPolicies;
  contactUrl?: string;
  onBack: () => void;
}

/** Shows what a store promises about warranty and returns, in the font and colours that it chose for this page. */
export function CatalogPoliciesPage({ storeName, policies, contactUrl = "", onBack }: CatalogPoliciesPageProps) {
  const { title, contentHtml, fontFamily, fontSize, textColor, backgroundColor } = policies;
  // The link to this page stands at the end of the catalog, and the browser would keep that scroll position.
  useLayoutEffect(() => {
    document.documentElement.scrollTop = 0;
  }, []);
  return (
    <main className="min-h-dvh px-4 py-6" style={{ backgroundColor }}>
      <div className="mx-auto flex max-w-3xl flex-col items-start gap-4">
        <QuorviSecondaryButton icon={ArrowLeft} onClick={onBack}>
          Volver al catálogo
        </QuorviSecondaryButton>
        <article
          className="w-full rounded-sheet border border-line p-5 sm:p-8"
          style={{ backgroundColor, color: textColor }}
        >
          <p className="text-caption uppercase tracking-[0.16em] opacity-70">{storeName || "Catálogo"}</p>
          <h1 className="mt-1 mb-5 font-semibold text-title">{title}</h1>
          <RichTextView
            text={contentHtml}
            style={{ color: textColor, fontFamily: fontFamily || undefined, fontSize: followTextSize(fontSize) }}
          />
        </article>
        {contactUrl && (
          <a
            href={contactUrl}
            target="_blank"
            rel="noopener noreferrer"
            style={storefrontAccentButtonStyle}
            className="inline-flex min-h-11 items-center gap-2 rounded-control px-4 font-semibold"
          >
            <MessageCircle size={18} aria-hidden />
            Contactar tienda
          </a>
        )}
      </div>
    </main>
  );
}

/** Returns the size in rem. Buyers can't zoom the page, so the letters must follow the text size of their browser. */
const followTextSize = (fontSize: string) => (fontSize ? `${Number.parseInt(fontSize, 10) / 16}rem` : undefined);
