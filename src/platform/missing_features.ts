/** iPhones have it from iOS 18 on. The entry imports this before anything that reads addresses. */
URL.parse ??= (url, base) => {
  try {
    return new URL(url, base);
  } catch {
    return null;
  }
};

export {};
