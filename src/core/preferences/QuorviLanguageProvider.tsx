/*
 * Holds the language for the components below it. The stored choice is read for the first render
 * only. Each change passes normalizeLanguage(), rerenders the readers of the context, and then
 * goes to the device and to the page's lang attribute.
 */
import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from "react";
import { type Language, normalizeLanguage, readLanguagePreference, writeLanguagePreference } from "./language";

export interface QuorviLanguage {
  language: Language;
  setLanguage: (value: unknown) => void;
  translate: (spanishText: string, englishText: string) => string;
}

const QuorviLanguageContext = createContext<QuorviLanguage | undefined>(undefined);

export function QuorviLanguageProvider({ children }: { children: ReactNode }) {
  const [language, setLanguage] = useState(readLanguagePreference);
  useEffect(() => {
    writeLanguagePreference(language);
    document.documentElement.lang = language;
  }, [language]);

  const value = useMemo<QuorviLanguage>(
    () => ({
      language,
      setLanguage: (next) => setLanguage(normalizeLanguage(next)),
      translate: (spanishText, englishText) => (language === "en" ? englishText : spanishText),
    }),
    [language],
  );
  return <QuorviLanguageContext value={value}>{children}</QuorviLanguageContext>;
}

export function useQuorviLanguage(): QuorviLanguage {
  const value = useContext(QuorviLanguageContext);
  // The context starts as undefined, so a component outside the provider fails here instead of
  // showing a wrong language.
  if (!value) throw new Error("useQuorviLanguage must be used inside QuorviLanguageProvider");
  return value;
}
