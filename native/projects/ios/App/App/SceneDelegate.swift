import UIKit
import Capacitor

class SceneDelegate: UIResponder, UIWindowSceneDelegate {
    var window: UIWindow?

    func scene(_ scene: UIScene, willConnectTo session: UISceneSession, options connectionOptions: UIScene.ConnectionOptions) {
        guard let windowScene = scene as? UIWindowScene else { return }

        let app = CAPBridgeViewController()
        window = UIWindow(windowScene: windowScene)
        window?.rootViewController = app
        window?.makeKeyAndVisible()

        SceneDelegateProxy.shared.scene(scene, willConnectTo: session, options: connectionOptions)

        // The push plug-in starts to listen too late for the tap that started the app. So the bridge keeps that tap
        // until the page listens.
        if let tapped = connectionOptions.notificationResponse?.notification.request.content {
            app.loadViewIfNeeded()
            app.bridge?.plugin(withName: "JPush")?.notifyListeners("notificationOpened", data: [
                "title": tapped.title,
                "content": tapped.body,
                "rawData": ["extra": tapped.userInfo]
            ], retainUntilConsumed: true)
        }
    }

    func sceneDidBecomeActive(_ scene: UIScene) {
        // Makes the push plug-in clear the badge on the app's icon.
        NotificationCenter.default.post(name: Notification.Name("didBecomeActiveNotification"), object: nil)
    }

    func scene(_ scene: UIScene, openURLContexts URLContexts: Set<UIOpenURLContext>) {
        SceneDelegateProxy.shared.scene(scene, openURLContexts: URLContexts)
    }

    func scene(_ scene: UIScene, continue userActivity: NSUserActivity) {
        SceneDelegateProxy.shared.scene(scene, continue: userActivity)

        // The WeChat plug-in waits for this notification at the end of a payment, but Capacitor doesn't send it.
        NotificationCenter.default.post(name: Notification.Name("capacitorContinueUserActivity"),
                                        object: ["userActivity": userActivity])
    }
}
