import { QuorviSecondaryButton } from "./QuorviButtons";

interface PageStepsProps {
  /** The page's place in the list. */
  text: string;
  /** Missing on the first page. */
  onPrevious?: () => void;
  /** Missing on the last one. */
  onNext?: () => void;
}

/** For a list that is read page by page. */
export function PageSteps({ text, onPrevious, onNext }: PageStepsProps) {
  return (
    <nav aria-label="Páginas" className="flex items-center justify-between gap-2">
      <QuorviSecondaryButton disabled={!onPrevious} autoLoading={false} onClick={onPrevious}>
        Anterior
      </QuorviSecondaryButton>
      <p role="status" className="text-center text-muted text-small tabular-nums">
        {text}
      </p>
      <QuorviSecondaryButton disabled={!onNext} autoLoading={false} onClick={onNext}>
        Siguiente
      </QuorviSecondaryButton>
    </nav>
  );
}
