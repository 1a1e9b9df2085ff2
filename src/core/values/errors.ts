/** An error whose message was written for the user; screens show it as it is. */
export class AppError extends Error {
  override name = 'AppError';
}

/** The user went back, or did not finish. Shown as information, not as a failure. */
export class NotCompleted extends AppError {
  override name = 'NotCompleted';
}

/** A value from outside that has not the shape it should have. */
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

/** A call that was given a value it cannot work with. */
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
