import { defineCustomElement as actionSheet } from '@ionic/core/components/ion-action-sheet.js'
import { defineCustomElement as alert } from '@ionic/core/components/ion-alert.js'
import { defineCustomElement as loading } from '@ionic/core/components/ion-loading.js'
import { defineCustomElement as modal } from '@ionic/core/components/ion-modal.js'
import { defineCustomElement as popover } from '@ionic/core/components/ion-popover.js'

for (const define of [actionSheet, alert, loading, modal, popover]) define()

export {
  actionSheetController,
  alertController,
  loadingController,
  modalController,
  popoverController,
} from '@ionic/core/components'
