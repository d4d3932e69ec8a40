import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";

interface ImageLoadingOverlayProps {
  label?: string;
  /** True on a black background. */
  dark?: boolean;
}

/** Lies over a photo that is still loading. It fades in slowly, because most photos load faster. */
export function ImageLoadingOverlay({ label = "Cargando", dark = false }: ImageLoadingOverlayProps) {
  const colour = dark ? "text-[#ffffff]/45" : "text-muted/65";
  return (
    <span
      role="status"
      className={`pointer-events-none absolute inset-0 grid place-items-center transition duration-500 motion-reduce:transition-none starting:scale-[0.97] starting:opacity-0 ${colour}`}
    >
      <span aria-hidden className="flex">
        <QuorviLoadingSpinner size={16} trackClassName="text-current" indicatorClassName="text-current" />
      </span>
      <span className="absolute inset-x-0 top-[calc(50%+3rem)] text-center text-caption">{label}</span>
    </span>
  );
}
