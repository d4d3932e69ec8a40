/*
 * Lists the owner's questions with their answers in one of two forms: rows that open on a press
 * for the studio-scheduling style, and cards with the answers in view for the other styles. Both
 * forms draw the same title and filtered list, which are settled first.
 */
import { Plus } from "lucide-react";
import { use } from "react";
import { SectionHeading, StoreCard, StoreSection } from "../sections/StoreSection";
import type { SectionProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";

/** Answers what buyers ask before they buy. */
export function QuestionsSection({ settings }: SectionProps<"faq">) {
  // Only a missing title gets the default; an empty string stays empty.
  const title = settings?.title ?? "Preguntas frecuentes";
  // Keeps entries that have just one of the two parts. Without settings the list is empty, yet the
  // default title still makes the section appear.
  const questions = settings?.questions.filter(({ question, answer }) => question || answer) ?? [];
  if (!title && questions.length === 0) return null;
  // In this style an entry without a question or without an answer becomes a plain row, since
  // there would be nothing to press or nothing to open.
  if (use(StoreLook).storefrontStyle === "studio-scheduling") {
    return (
      <StoreSection data-premium-studio-section="faq" widthClassName="max-w-3xl">
        <SectionHeading eyebrow="Todo claro antes de elegir" title={title} />
        <div className="border-current/20 border-b empty:hidden">
          {questions.map(({ id, question, answer }) =>
            question && answer ? (
              <details key={id} className="group border-current/20 border-t">
                <summary className="flex min-h-14 cursor-pointer list-none items-center justify-between gap-4 py-4 text-input [&::-webkit-details-marker]:hidden">
                  {question}
                  <Plus size={20} aria-hidden className="shrink-0 transition-transform group-open:rotate-45" />
                </summary>
                <p className="whitespace-pre-line pr-9 pb-6 text-current/80 text-input leading-relaxed">{answer}</p>
              </details>
            ) : (
              <p key={id} className="whitespace-pre-line border-current/20 border-t py-4 text-input">
                {question || answer}
              </p>
            ),
          )}
        </div>
      </StoreSection>
    );
  }
  return (
    <StoreSection>
      <SectionHeading title={title} />
      <ul className="premium-columns grid items-start gap-4 md:grid-cols-2">
        {questions.map(({ id, question, answer }) => (
          <li key={id} className="min-w-0">
            <StoreCard className="p-5">
              {question && <h3 className="font-semibold text-input">{question}</h3>}
              {answer && (
                <p className="mt-2 whitespace-pre-line text-current/80 leading-relaxed first:mt-0">{answer}</p>
              )}
            </StoreCard>
          </li>
        ))}
      </ul>
    </StoreSection>
  );
}
