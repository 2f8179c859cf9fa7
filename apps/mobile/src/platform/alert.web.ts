import { createAlertQueue, type ShowAlert } from './alertQueue'

/** The toolkit has no alerts for browsers: the `AlertHost` draws them all. */
export const alerts = createAlertQueue()

export const showAlert: ShowAlert = alerts.show
