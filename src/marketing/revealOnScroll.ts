/**
 * Animates the marked parts of the page when they are scrolled into view. People who prefer less motion see them at
 * once.
 */
export function revealOnScroll(main: HTMLElement): () => void {
  const parts = main.querySelectorAll<HTMLElement>("[data-reveal]");
  const reveal = (part: Element) => part.setAttribute("data-revealed", "true");
  if (typeof IntersectionObserver === "undefined" || matchMedia("(prefers-reduced-motion: reduce)").matches) {
    parts.forEach(reveal);
    return () => {};
  }
  main.classList.add("is-reveal-ready");
  const observer = new IntersectionObserver(
    (entries) => {
      for (const { isIntersecting, target } of entries) {
        if (!isIntersecting) continue;
        reveal(target);
        observer.unobserve(target);
      }
    },
    { threshold: 0.14, rootMargin: "0px 0px -7% 0px" },
  );
  for (const part of parts) observer.observe(part);
  return () => {
    observer.disconnect();
    main.classList.remove("is-reveal-ready");
  };
}
