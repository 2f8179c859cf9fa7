/** Phones keep the files of an application for as long as it is installed. */
export function askForLastingStorage(): void {}
