// A file that is dropped beside a field would replace the app. Text can still be dragged into a field.
for (const type of ['dragover', 'drop'] as const)
  addEventListener(type, (event) => {
    const { dataTransfer, target } = event
    const isText = !dataTransfer!.types.includes('Files')
    if (isText && /^(INPUT|TEXTAREA)$/.test((target as Node).nodeName)) return
    event.preventDefault()
    dataTransfer!.dropEffect = 'none'
  })
