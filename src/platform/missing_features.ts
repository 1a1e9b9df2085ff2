/** Missing before iOS 18. The entry imports this before any module that parses addresses. */
URL.parse ??= (url, base) => {
  try {
    return new URL(url, base);
  } catch {
    return null;
  }
};

export {};
