import { ImageOff } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";
import type { CatalogImportImageResolver } from "./imageResolver";

interface ResolvedImportImageProps {
  source: string;
  /** The address of the page that shows the picture. */
  sourcePageUrl: string;
  resolver: Pick<CatalogImportImageResolver, "resolve">;
  alt: string;
  className?: string;
  /** The text that replaces a picture which can't be loaded. */
  failureLabel?: string;
}

/**
 * Shows another site's picture. Many sites refuse theirs to other sites' pages, and then the cloud loads it instead.
 */
export function ResolvedImportImage(props: ResolvedImportImageProps) {
  return <ImportImage key={props.source} {...props} />;
}

function ImportImage({ source, sourcePageUrl, resolver, alt, className = "", failureLabel }: ResolvedImportImageProps) {
  const [shown, setShown] = useState(source);
  const [state, setState] = useState<"idle" | "resolving" | "resolved" | "failed">("idle");
  const isHere = useRef(true);
  useEffect(() => {
    isHere.current = true;
    return () => {
      isHere.current = false;
    };
  }, []);

  const recover = async () => {
    if (!source || state === "resolving") return;
    if (shown !== source) return setState("failed");
    setState("resolving");
    const image = await resolver.resolve({ image: source, sourcePageUrl }).catch(() => "");
    if (!isHere.current) return;
    if (image) setShown(image);
    setState(image ? "resolved" : "failed");
  };

  if (state === "failed") {
    return (
      <span
        className={`grid place-content-center justify-items-center gap-1 p-1 text-center text-caption text-muted ${className}`}
      >
        <ImageOff size={18} strokeWidth={1.8} aria-hidden />
        {failureLabel || "Foto no disponible"}
      </span>
    );
  }
  return (
    <span className={`relative block overflow-hidden ${className}`}>
      <img
        src={shown || undefined}
        alt={alt}
        loading="lazy"
        decoding="async"
        // Some sites only refuse pages that say who they are.
        referrerPolicy="no-referrer"
        className={`size-full object-contain ${state === "resolving" ? "invisible" : ""}`}
        onError={() => void recover()}
      />
      {state === "resolving" && (
        <span
          role="status"
          aria-label="Recuperando foto"
          className="absolute inset-0 grid place-items-center bg-surface-2"
        >
          <QuorviLoadingSpinner size={20} />
        </span>
      )}
    </span>
  );
}
