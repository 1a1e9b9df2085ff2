/** An error whose message is written for the user and can be shown as it is. */
export class AppError extends Error {
  override name = 'AppError';
}

/** The user went back or did not finish. Shown as information, not as an error. */
export class NotCompleted extends AppError {
  override name = 'NotCompleted';
}

/** Data from outside with an unexpected format. */
export class FormatError extends AppError {
  override name = 'FormatError';
}

/** A named operation that failed with a code. */
export class OperationError extends AppError {
  override name = 'OperationError';
  constructor(
    readonly operation: string,
    readonly code: number,
  ) {
    super(`${operation}失败（${code}）`);
  }
}

/** An invalid argument. */
export class ArgumentError extends AppError {
  override name = 'ArgumentError';
  constructor(
    message: string,
    readonly argument: string,
    readonly value: unknown,
  ) {
    super(message);
  }
}
